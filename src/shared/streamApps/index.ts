/** How the pages name what sends the stream: the streamer's program, a phone or a video. */
import { msg } from '../msg.ts';
import type { Translate } from '../platforms/capabilities.ts';
import { PHONE_APPS, type PhoneApp, STREAM_APPS, type StreamApp } from './apps.ts';

export { PHONE_APPS, type PhoneApp, STREAM_APPS, type StreamApp };

/** What feeds the simulcast, as its settings and its status both say it. */
export interface Ingest {
  ingestApp?: string;
  /** "phone", "video", or anything else for a program on a computer. */
  ingestSource?: string;
  phoneApp?: string;
  moblinRemote?: { connected?: boolean } | null;
  /** Viewers get the BRB screen when the stream breaks off. Without it, the broadcast ends. */
  protection?: boolean;
}

/** An unknown one is taken for OBS, which most others are built on. */
export const streamAppById = (id: string | undefined): StreamApp =>
  STREAM_APPS.find(app => app.id === id) ?? STREAM_APPS[0];

export const streamAppName = (id: string | undefined, t: Translate) => t(streamAppById(id).short);

export const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** The words of instructions that lead the streamer to their program. */
export function streamAppWords(id: string | undefined, t: Translate) {
  const app = streamAppById(id);
  const name = t(app.short);
  const isNamed = app.id !== 'other';
  const say = (named: string, nameless: string) => (isNamed ? t(named, { app: name }) : t(nameless));
  const your = isNamed ? t('your {name}', { name }) : name;
  const source = say(msg('{app} source'), msg('browser source'));
  const browser = say(msg('{app} browser source'), msg('browser source'));
  return {
    id: app.id,
    name,
    source,
    browser,
    your,
    Your: capitalize(your),
    Source: capitalize(source),
    Browser: capitalize(browser),
    Sources: say(msg('{app} Sources'), msg('Browser Sources')),
  };
}
export type StreamAppWords = ReturnType<typeof streamAppWords>;

export function ingestSourceName({ ingestSource, ingestApp }: Ingest, t: Translate) {
  if (ingestSource === 'phone') return t('your phone');
  return ingestSource === 'video' ? t('your video') : streamAppName(ingestApp, t);
}

/** Empty for an app that nobody has named. */
export const phoneAppName = ({ phoneApp }: Ingest) =>
  PHONE_APPS.find(({ id }) => id === phoneApp && id !== 'other')?.name ?? '';

/** Most phone apps stop sending in the background, unless they can be watched from here. */
export const needsPhoneCameraNote = ({ ingestSource, phoneApp, moblinRemote }: Ingest) =>
  ingestSource === 'phone' && phoneApp !== 'belabox' && !moblinRemote?.connected;

export const phoneKeepOpenText = (ingest: Ingest, t: Translate) =>
  t(
    ingest.protection
      ? msg(
          "Keep {app} open on its camera screen while you're live. If you switch to another app, lock the phone or leave the camera screen, it stops sending and your viewers get the BRB screen.",
        )
      : msg(
          "Keep {app} open on its camera screen while you're live. If you switch to another app, lock the phone or leave the camera screen, it stops sending and your stream ends.",
        ),
    { app: phoneAppName(ingest) || t('your app') },
  );
