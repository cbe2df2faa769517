import { readFileSync } from 'node:fs';
import { orElse } from '../lib/guard.ts';

/** As the settings and the bug reports write them. */
const SEALED = /"_enc":\s*"v1",\s*"data":\s*"([^"]+)"/g;

/** What lies sealed in these files, found without reading more of them than that. */
export const sealedTexts = (files: readonly string[]) =>
  files.flatMap(file =>
    [...orElse('', () => readFileSync(file, 'utf8')).matchAll(SEALED)].map(([, text]) => text!),
  );
