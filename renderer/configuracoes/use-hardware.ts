/*
 * Keeps the stored hardware configuration beside two editable forms, one for the printer and one
 * for the scale, and the ports and printers to choose from. Saving turns one form into a record,
 * stores it, and then reads back the configuration and the devices. Saving, the test print, the
 * drawer and the weight reading go through a single useAcao, so they exclude each other and share
 * one answer line.
 */
import { useEffect, useState } from 'react';
import type { ConfiguracaoHardware } from '../../compartilhado/api';
import { usePrograma } from '../programa/programa';
import { comTeclasParaDepois } from '../programa/teclas-para-depois';
import { textoDaFalha } from '../programa/tentar';
import {
  type FormularioBalanca,
  type FormularioImpressora,
  lerBalanca,
  lerImpressora,
  registroDaBalanca,
  registroDaImpressora,
} from './dispositivos';
import { comMensagem, useAcao } from './resposta';

type Acao = 'salvar' | 'testar' | 'gaveta' | 'peso';

/** Printer and scale as stored, as typed, and what can be done with them. */
export function useHardware() {
  const p = usePrograma();
  const { hardware } = p.pdv;
  const { emCurso, resposta, responder, fazer } = useAcao<Acao>();
  // Stays null when the first read fails, which keeps podeSalvar false.
  const [guardada, setGuardada] = useState<ConfiguracaoHardware | null>(null);
  const [impressora, setImpressora] = useState(() => lerImpressora(null));
  const [balanca, setBalanca] = useState(() => lerBalanca(null));
  const [portas, setPortas] = useState<string[]>([]);
  const [impressoras, setImpressoras] = useState<string[]>([]);

  useEffect(() => {
    // What is typed before the stored values stand there would be overwritten by them.
    const { hardware, dav } = p.pdv;
    const ler = () =>
      hardware
        .configuracao()
        .then(lida => {
          setGuardada(lida);
          setImpressora(lerImpressora(lida.impressora));
          setBalanca(lerBalanca(lida.balanca));
        })
        .catch(erro => responder({ ok: false, texto: textoDaFalha(erro) }));
    void comTeclasParaDepois(p, ler, { aoDesistir: () => false });
    // The two lists load apart from the configuration. A failure leaves its list empty without a
    // message and doesn't hold back the rest.
    hardware.portasSeriais().then(setPortas, () => {});
    dav.impressoras().then(setImpressoras, () => {});
  }, [p, responder]);

  // Stores the form of the named device only; edits in the other form stay on the screen, unsaved.
  const salvar = (dispositivo: 'impressora' | 'balanca') =>
    fazer('salvar', async () => {
      const { conexao } = dispositivo === 'impressora' ? impressora : balanca;
      const registro =
        dispositivo === 'impressora'
          ? registroDaImpressora(impressora, guardada?.impressora ?? null)
          : registroDaBalanca(balanca, guardada?.balanca ?? null);
      const salva = await hardware.salvarConfiguracao(dispositivo, conexao, registro, conexao !== 'SIMULADO');
      if (salva.ok) {
        // Read back rather than copied from the form, so that the next save builds its record on
        // what is stored now. The forms themselves aren't refilled, which keeps unsaved edits of
        // the other device.
        setGuardada(await hardware.configuracao());
        p.mudar({ dispositivos: await hardware.dispositivos() });
      }
      return comMensagem(salva);
    });

  return {
    guardada,
    impressora,
    balanca,
    portas,
    impressoras,
    resposta,
    responder,
    /** What could not be read must not be overwritten by the usual values. */
    podeSalvar: guardada !== null && emCurso !== 'salvar',
    // Merges into the latest state, so two partial changes in a row both count.
    mudarImpressora: (parte: Partial<FormularioImpressora>) =>
      setImpressora(antes => ({ ...antes, ...parte })),
    mudarBalanca: (parte: Partial<FormularioBalanca>) => setBalanca(antes => ({ ...antes, ...parte })),
    salvar,
    // These use the devices in force: a change counts once it is saved.
    imprimirTeste: () => fazer('testar', async () => comMensagem(await hardware.testarImpressora())),
    abrirGaveta: () =>
      fazer('gaveta', async () => comMensagem(await hardware.abrirGaveta('teste pela tela de hardware'))),
    testarLeitura: () =>
      fazer('peso', async () => {
        const lido = await hardware.lerPesoBalanca();
        if (!lido.ok) return { ok: false, texto: lido.erro };
        // The weight comes in thousandths of a kilogram: 1250 is shown as 1.250 kg, with a point
        // and always three decimals.
        return { ok: true, texto: `Peso lido: ${(lido.dados.pesoMilesimos / 1000).toFixed(3)} kg` };
      }),
  };
}

export type Hardware = ReturnType<typeof useHardware>;
