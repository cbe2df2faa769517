import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { arch, release } from 'node:os';
import { join } from 'node:path';
import { own } from '#shared/settings/rules.ts';
import { writeJsonSync } from '../lib/files.ts';
import { orElse } from '../lib/guard.ts';

interface Start {
  /** The log folder; null while there is none. */
  dir: string | null;
  info: { version: string; packaged: boolean; sandbox: boolean };
  /** The desktop shell's product name and version. */
  shell: string;
  log?: (line: string) => void;
}

const orUnknown = (value: unknown) => String(value || '?');

/** Tells the next start whether this run ended as it should. */
export function createRunMarker() {
  let id = '';
  let file: string | null = null;
  let isAfterOlder = false;

  const read = (): unknown => orElse(null, () => JSON.parse(readFileSync(file ?? '', 'utf8')));

  function write(marker: object) {
    try {
      if (file) writeJsonSync(file, marker);
    } catch {
      // The next start finds the older marker, or none.
    }
  }

  return {
    id: () => id,
    /** The last run was one of a version that noted what it heard on TikTok alone: it may have heard more since. */
    isAfterOlder: () => isAfterOlder,

    start({ dir, info, shell, log = console.log }: Start): string {
      id = randomBytes(4).toString('hex');
      const copy = `${info.packaged ? 'installed' : 'source'}${info.sandbox ? ', sandbox' : ''}`;
      const system = `${process.platform} ${release()} ${arch()}`;
      log(`[run] start ${id}: Sendaro ${orUnknown(info.version)} (${copy}), ${system}, ${shell}`);
      if (!dir) return id;

      file = join(dir, 'last-run.json');
      const last = read();
      isAfterOlder = last !== null && own(last, 'notesHeard') !== true;
      if (own(last, 'clean') === false) {
        const [run, startedAt, version] = ['runId', 'startedAt', 'version'].map(name =>
          orUnknown(own(last, name)),
        );
        log(
          `[run] the last run (${run}, started ${startedAt}, version ${version}) did not quit cleanly: crashed, killed or the PC lost power`,
        );
      }
      const startedAt = new Date().toISOString();
      write({ runId: id, version: info.version, startedAt, clean: false, notesHeard: true });
      return id;
    },

    /** Another run may have written the marker since: that one stays as it is. */
    quitCleanly({ log = console.log }: Pick<Start, 'log'> = {}) {
      const marker = file && read();
      if (!marker || own(marker, 'runId') !== id) return;
      write({ ...marker, clean: true, quitAt: new Date().toISOString() });
      log(`[run] quit cleanly ${id}`);
    },
  };
}
