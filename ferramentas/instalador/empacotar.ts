/*
 * Packs an already assembled program folder into a Windows set-up for one variant. It writes the
 * installed program's manifest and a one-pixel background image, hands both to makensis as
 * definitions, and, given a signing key, describes the finished file in a signed feed entry. The
 * program folder must be complete before the call.
 */
import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { promisify } from 'node:util';
import { temaPorNome } from '../../compartilhado/cores-tema';
import {
  ARQUIVO_DO_FEED,
  assinarEntrada,
  chavePublicaDe,
  nomeDoInstalador,
} from '../../main/servicos/manutencao/atualizacao/entrada-do-feed';
import type { Variante } from './edicoes';
import type { ParteDoDono } from './parte-do-dono';

export interface OpcoesDoInstalador extends ParteDoDono {
  versao: string;
  /** What `montarPrograma` put together. */
  programa: string;
  saida: string;
  compressao: string;
}

/** Answers the set-up's file, which stands in the folder of its update feed, beside the feed's entry. */
export async function empacotar(variante: Variante, opcoes: OpcoesDoInstalador): Promise<string> {
  const { versao, programa, chave, assinador } = opcoes;
  const pasta = path.join(opcoes.saida, variante.canal);
  const arquivo = nomeDoInstalador(variante.arquivo, versao);
  const instalador = path.join(pasta, arquivo);
  // Creates the output folder too, where the manifest and image are written next.
  mkdirSync(pasta, { recursive: true });
  // Named after the variant, so that several can be packed at once without overwriting each
  // other's files.
  const manifesto = path.join(opcoes.saida, `${variante.arquivo}.json`);
  writeFileSync(manifesto, JSON.stringify(manifestoDe(variante, opcoes), null, 2));
  const fundo = path.join(opcoes.saida, `${variante.arquivo}.bmp`);
  writeFileSync(fundo, pontoDaCor(temaPorNome(null).forte));
  const definicoes = {
    NOME: variante.nome,
    NOME_NO_SISTEMA: variante.nomeNoSistema,
    ICONE: variante.icone,
    VERSAO: versao,
    VERSAO_NUMERICA: `${versao.replace(/[^\d.].*/, '')}.0`,
    PASTA: programa,
    MANIFESTO: manifesto,
    FUNDO: fundo,
    SAIDA: instalador,
    COMPRESSAO: opcoes.compressao,
    ...(assinador && { ASSINADOR: assinador }),
  };
  const argumentos = Object.entries(definicoes).map(([nome, valor]) => `-D${nome}=${valor}`);
  const roteiro = path.join(import.meta.dirname, 'pdv.nsi');
  // No shell is involved, so names and paths with spaces need no quoting. The wait matters: the
  // file is read back below.
  await promisify(execFile)('makensis', ['-V2', '-INPUTCHARSET', 'UTF8', ...argumentos, roteiro]);

  // Size and digest are taken from the finished file, since any later change to it would
  // contradict the signed entry. Without a key the set-up is still built, but no entry is written.
  if (chave) {
    const conteudo = readFileSync(instalador);
    const sha512 = createHash('sha512').update(conteudo).digest('hex');
    const entrada = assinarEntrada({ versao, arquivo, tamanho: conteudo.length, sha512 }, chave);
    writeFileSync(path.join(pasta, ARQUIVO_DO_FEED), JSON.stringify(entrada, null, 2));
  }
  return instalador;
}

/** What the installed program reads of itself. */
function manifestoDe({ pacote, arquivo, edicao, canal }: Variante, opcoes: OpcoesDoInstalador) {
  const { versao, enderecoRetaguarda, feed, chave } = opcoes;
  // Each variant follows its own channel, put in place of the stable one in the feed's address.
  // Without a key, an undefined chaveAtualizacao is dropped by JSON.stringify.
  return {
    name: pacote,
    version: versao,
    private: true,
    type: 'module',
    edicao,
    instalador: arquivo,
    enderecoRetaguarda,
    feedPadrao: feed,
    feedAtualizacao: feed.replace('canal/estavel/', canal),
    chaveAtualizacao: chave && chavePublicaDe(chave),
  };
}

/** An image of one point, which the set-up stretches over the side of its pages. */
function pontoDaCor(cor: string): Buffer {
  // A whole BMP file: 14 bytes of file header, 40 of image header, and one row of three colour
  // bytes padded to four, 58 in all.
  const imagem = Buffer.alloc(58);
  imagem.write('BM');
  imagem.writeUInt32LE(imagem.length, 2);
  const [inicio, cabecalho, lado, planos, bits] = [54, 40, 1, 1, 24];
  imagem.writeUInt32LE(inicio, 10);
  imagem.writeUInt32LE(cabecalho, 14);
  imagem.writeInt32LE(lado, 18);
  imagem.writeInt32LE(lado, 22);
  imagem.writeUInt16LE(planos, 26);
  imagem.writeUInt16LE(bits, 28);
  // Little-endian order stores blue, green, red, as BMP wants: "#112233" is written as 33 22 11.
  imagem.writeUIntLE(Number.parseInt(cor.slice(1), 16), inicio, 3);
  return imagem;
}
