import type { MusicEventKind, MusicLogEntry } from '#shared/contract/music.ts';
import { msg } from '#shared/msg.ts';
import { plainError } from '#shared/plainError/index.ts';
import { toText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';

const ADVICE: Partial<Record<MusicEventKind, string>> = {
  noDevice: msg('Open Spotify and play any song: requests join its queue.'),
  noPremium: msg('Spotify adds songs for Premium accounts only.'),
  notConnected: msg('Connect Spotify in Music → Setup first.'),
};

/** Spotify's error as something that the streamer can act on. */
export const spotifyError = (error: string) =>
  error === 'Not authorized' ? t(ADVICE.notConnected) : (plainError(error) ?? error);

type Event = Pick<MusicLogEntry, 'kind' | 'vars'>;

/** What helps where Spotify was the reason; nothing for all that went by the rules. */
export function Advice({ kind, vars }: Event) {
  const text = spotifyError(toText(vars.error)) || t(ADVICE[kind]);
  return text && <p className="music-why">{text}</p>;
}
