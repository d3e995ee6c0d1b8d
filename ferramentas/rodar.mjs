// Usage: node ferramentas/rodar.mjs FILE.ts [arguments]. Sets up what is missing, then runs one of the project's scripts.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { preparar } from './preparar.mjs';

preparar();
const { register } = await import('tsx/esm/api');
register();
// The script finds its arguments where it would if it had been started by itself.
process.argv.splice(1, 1);
await import(pathToFileURL(resolve(process.argv[1] ?? '')).href);
