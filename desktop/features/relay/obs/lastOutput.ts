import { fitsOutput, type OutputFormat, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import { readJson, writeJson } from '../../../lib/files.ts';
import { guard } from '../../../lib/guard.ts';

const PICTURE = ['width', 'height', 'fps'] as const;

interface Deps {
  file: string;
  /** OBS's output; null while it isn't known. */
  known: () => OutputFormat | null;
}

/**
 * OBS's output. Until OBS has told, its picture is taken to be as it was: OBS may stream at once, and what stands in for
 * that stream can't change any more. Its sound isn't: a wrong one would keep OBS out.
 */
export function createLastOutput({ file, known }: Deps) {
  const saved = readJson(file, 'relay');
  const picture = PICTURE.map(name => [name, toNumber(own(saved, name)) || USUAL_OUTPUT[name]]);
  let last: OutputFormat = { ...USUAL_OUTPUT, ...Object.fromEntries(picture) };

  return {
    get: () => known() ?? last,
    async remember() {
      const now = known();
      if (!now || fitsOutput(last, now)) return;
      last = { ...now };
      await guard('relay', "keeping OBS's output", () => writeJson(file, now));
    },
  };
}
