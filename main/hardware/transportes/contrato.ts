/** Carries bytes to and from one device, and knows nothing of what they mean. */
export interface Transporte {
  /** Names the connection in what the operator reads. */
  readonly descricao: string;
  abrir(): Promise<void>;
  /** Returns once the bytes have left the terminal, and fails when they have not. */
  escrever(bytes: Uint8Array): Promise<void>;
  /** What the device sent within about `timeoutMs`; empty when it stayed silent. */
  ler(timeoutMs: number): Promise<Buffer>;
  /** Drops what arrived and nobody read, so that the next answer is to the next request. */
  descartarRecebido?(): void;
  fechar(): Promise<void>;
}
