import { msg } from '#shared/msg.ts';
import { overlayKind } from '../../../hub/index.ts';
import type { ObsSnapshot } from './obsSnapshot.ts';

/** Our pages, as the streamer knows them. */
const KINDS = new Map([
  ['chat', msg('Chat overlay')],
  ['tts', msg('TTS status pill')],
  ['ttsaudio', msg('TTS audio')],
  ['nowplaying', msg('Now playing')],
  ['alerts', msg('Alerts')],
  ['alertbox', msg('Alert box')],
  ['giftalert', msg('Gift alerts')],
  ['customscenes', msg('Custom scenes')],
  ['tiktokjoins', msg('TikTok joins')],
  ['tiktoklikes', msg('TikTok likes')],
  ['goals', msg('Goals')],
  ['poll', msg('Polls')],
  ['emotewall', msg('Emote wall')],
  ['wheel', msg('Spin wheel')],
  ['labels', msg('Stream labels')],
  ['carrousel', msg('Carousel')],
  ['timer', msg('Timers [countdown]')],
  ['eventlist', msg('Event list')],
  ['vrchat', msg('VR chat overlay')],
  ['desktopchat', msg('Desktop chat')],
  ['docks', msg('Docks')],
  ['dashboard', msg('VR dashboard')],
  ['app', msg('App window')],
]);
export const kindLabel = (kind: string) => KINDS.get(kind) ?? kind;

/** A browser source of OBS that shows one of our pages. */
export interface OwnSource {
  name: string;
  kind: string;
}

const HOSTS = ['127.0.0.1', 'localhost'];

/** `misled`: those that ask another program of this PC for one of our pages, such as an older copy of the app. */
export function ownSources({ browserSources }: ObsSnapshot, port: number) {
  const own: OwnSource[] = [];
  const misled: OwnSource[] = [];
  for (const { name, url } of browserSources) {
    const link = URL.parse(url);
    if (!link || !HOSTS.includes(link.hostname)) continue;
    const kind = overlayKind(link.search);
    if (link.port === String(port)) own.push({ name, kind });
    else if (kind !== 'app' && KINDS.has(kind)) misled.push({ name, kind });
  }
  return { own, misled };
}
