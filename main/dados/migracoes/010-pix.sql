ALTER TABLE finalizadora ADD COLUMN pix_chave TEXT;
ALTER TABLE finalizadora ADD COLUMN pix_tipo_chave TEXT;
ALTER TABLE finalizadora ADD COLUMN pix_recebedor TEXT;
ALTER TABLE finalizadora ADD COLUMN pix_cidade TEXT;
