import { randomBytes } from 'node:crypto';

/** UUID version 7: the time in front keeps what a terminal sends in the order in which it was made. */
export function uuidV7(): string {
  const bytes = randomBytes(16);
  bytes.writeUIntBE(Date.now(), 0, 6);
  bytes[6] = (bytes[6]! & 0x0f) | 0x70;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const hex = bytes.toString('hex');
  return [hex.slice(0, 8), hex.slice(8, 12), hex.slice(12, 16), hex.slice(16, 20), hex.slice(20)].join('-');
}

/** Stored instants all have this one form, so that comparing texts compares times. */
export function agoraIso(): string {
  return new Date().toISOString();
}
