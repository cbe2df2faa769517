import { msg } from './msg.ts';

/** What a tip of the carrousel may wait for. The main process judges it; pages look the answer up by its key. */
const CONDITIONS = [
  { id: 'always', label: msg('Always') },
  { id: 'music-enabled', label: msg('Music module enabled') },
  { id: 'song-requests-on', label: msg('Song requests on') },
  { id: 'tts-on', label: msg('TTS is on (any platform)') },
  { id: 'tts-off', label: msg('TTS is off (all platforms)') },
  {
    id: 'process-running',
    label: msg('App / process is running'),
    argPlaceholder: msg('e.g. WheelOfAction.exe'),
  },
  { id: 'platform-live', label: msg('Platform is live'), argPlaceholder: msg('twitch, tiktok, or kick') },
  {
    id: 'platform-connected',
    label: msg('Platform / app is connected'),
    argPlaceholder: msg('twitch, tiktok, kick, or obs'),
  },
] as const;
export type ConditionId = (typeof CONDITIONS)[number]['id'];

/** As the tip editor lists them. */
export const CONDITION_MANIFEST = CONDITIONS.map(condition => ({
  needsArg: 'argPlaceholder' in condition,
  argPlaceholder: '',
  ...condition,
}));

export const isCondition = (id: string): id is ConditionId => CONDITIONS.some(known => known.id === id);

/** Under which a condition's answer stands in `appState`. What nobody knows is always true. */
export function conditionKey(id: string, arg = ''): string {
  const condition = CONDITION_MANIFEST.find(known => known.id === id);
  if (!condition) return 'always';
  if (!condition.needsArg) return id;
  const wanted = arg.toLowerCase();
  return `${id}:${id === 'process-running' ? wanted : wanted.trim()}`;
}
