/** Every program of the PC can read how another one was started: FFmpeg is told its keys in a file. */
import { randomBytes } from 'node:crypto';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { protocolOf, serverFor } from '#shared/relay/presets.ts';
import { guard, orElse } from '../../../lib/guard.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { type Ffmpeg, runFfmpeg } from '../../../media/clips/index.ts';
import type { Target } from './args.ts';
import { TRIAL } from './optionsTrial.ts';

interface HiddenOutput {
  /** What is left of the output's address. */
  url: string;
  options: Record<string, string>;
}

/** As FFmpeg reads a query. */
const plain = (value: string) => value.replaceAll('+', ' ');
const decoded = (value: string) => orElse(value, () => decodeURIComponent(value));

function hideSrt(server: string, key: string): HiddenOutput {
  const options: HiddenOutput['options'] = key ? { srt_streamid: key } : {};
  const [, address = '', query = ''] = /^([^?]*)\??(.*)$/s.exec(server) ?? [];
  const open = query.split('&').filter(part => {
    const [, name = '', value = ''] = /^([^=]*)=?(.*)$/s.exec(part) ?? [];
    if (name === 'streamid') options.srt_streamid = decoded(plain(value));
    else if (name === 'passphrase') options.passphrase = plain(value);
    else return part !== '';
    return false;
  });
  return { url: open.length > 0 ? `${address}?${open.join('&')}` : address, options };
}

/** The name and password before a host stay where they are: FFmpeg takes them from the address alone. */
export function hideSecrets(target: Target): HiddenOutput {
  const server = serverFor(target);
  const { key } = target;
  if (protocolOf(server) === 'srt') return hideSrt(server, key);
  const [, host = '', app = ''] = /^([a-z]+:\/\/[^/]*)\/?(.*)$/is.exec(server) ?? [];
  return { url: `${host}/`, options: app ? { rtmp_app: app, rtmp_playpath: key } : { rtmp_app: key } };
}

/** `folder` holds nothing else, and no file of it for longer than FFmpeg needs. */
export function createHiddenOptions(folder: string) {
  // Of an app that was killed.
  orElse(undefined, () => rmSync(folder, { recursive: true, force: true }));
  let areHeeded = true;

  /** Null when it can't be written: on a full disk, a platform that dropped must still have the stream back. */
  function write(options: string) {
    const name = `${randomBytes(6).toString('hex')}.txt`;
    const file = join(folder, name);
    try {
      mkdirSync(folder, { recursive: true });
      writeFileSync(file, options, { mode: 0o600 });
    } catch (error) {
      console.warn(`[relay] can't hide the stream key from other programs: ${messageOf(error)}`);
      void rm(file, { force: true }).catch(() => {});
      return null;
    }
    return {
      /** Looked for in `folder`: FFmpeg's older versions can't open every path of Windows. */
      name,
      folder,
      remove: () =>
        guard('relay', 'removing what FFmpeg was told', () => rm(file, { force: true, maxRetries: 5 })),
    };
  }

  return {
    /** Whether this FFmpeg does as such a file says. Without that, each platform would be asked for no key. */
    async tryOut(tools: Ffmpeg) {
      const trial = write(TRIAL.options);
      if (!trial) return;
      areHeeded = true;
      const onLine = (line: string) => {
        areHeeded &&= !TRIAL.isForgotten(line);
      };
      await runFfmpeg(tools, TRIAL.args(trial.name), { cwd: folder, onLine }).catch(() => {});
      await trial.remove();
      if (!areHeeded)
        console.warn('[relay] this FFmpeg takes no keys from files: other programs can read them');
    },
    /** Null where the key can't be hidden. */
    hide(target: Target) {
      if (!areHeeded) return null;
      const { url, options } = hideSecrets(target);
      const lines = Object.entries(options)
        .filter(([, value]) => value !== '')
        .map(([option, value]) => `${option}=${value.replace(/[\r\n].*/s, '')}\n`);
      const written = write(lines.join(''));
      return written && { url, ...written };
    },
  };
}
export type HideOptions = ReturnType<typeof createHiddenOptions>['hide'];
export type Hidden = NonNullable<ReturnType<HideOptions>>;
