import type { Broadcast } from '#shared/contract/index.ts';
import type { NoticeLink } from '#shared/contract/notifications.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { nameWithPlatform, relayPlatformLabel } from '#shared/relay/presets.ts';
import type { Emit } from '../../../hub/index.ts';
import { guard } from '../../../lib/guard.ts';
import type { Notifications } from '../../../notices/notifications.ts';
import type { RelayEvent } from '../channel/index.ts';
import { createDrops, type Sent } from './drops.ts';
import { createWeakUpload } from './weakUpload.ts';

const COOLDOWN_MS = 10 * 60_000;
const KEPT_OUT = 'local:keptout';
const BROKE_OFF = 'local:brokeoff';
const UNSEEN = 'local:unseen';
const PRIVATE = 'local:private';
const HELD = 'local:held';
const UPLOAD = 'local:upload';
const PLATFORMS: NoticeLink = { tab: 'sendaroRelay' };
/** Says how the stream stands, and offers what brings it back. */
const HOME: NoticeLink = { tab: 'home' };

interface Alert {
  text: string;
  /** In place of `what` where nobody knows why. */
  otherwise?: string;
  tone: 'error' | 'info';
}

/** What the streamer is told of at once. */
const ALERTS: Partial<Record<RelayEvent['type'], Alert>> = {
  relay_destination_dropped: {
    text: msg('{what} Reconnecting…'),
    otherwise: msg('{name} dropped.'),
    tone: 'error',
  },
  relay_destination_refused: {
    text: msg('{what} Still trying…'),
    otherwise: msg("{name} isn't taking the stream."),
    tone: 'error',
  },
  relay_destination_failed: {
    text: msg('{what} Not trying any more: fix it, then press Start next to {name} in Platforms.'),
    otherwise: msg('{name} kept refusing the stream.'),
    tone: 'error',
  },
  relay_destination_reconnected: { text: msg('{name} is live again.'), tone: 'info' },
};

interface Deps {
  broadcast: Broadcast;
  emit: Emit;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  t: Translate;
}

/** Passes on what happens to a stream: to the streamer, the bell and the streamer's actions. */
export function createAlerts({ broadcast, emit, notifications, t }: Deps) {
  const shown = new Set<string>();
  const weakUpload = createWeakUpload();

  function notify(text: string, tone: Alert['tone']) {
    console.log(`[relay] told the streamer (${tone}): ${text.slice(0, 300)}`);
    broadcast('relayAlert', { text, tone });
  }

  const drops = createDrops({ notify, t });

  const ofStream = (
    title: string,
    body: string,
    dedupKey: string,
    { link = PLATFORMS, cooldownMs = 0 }: { link?: NoticeLink; cooldownMs?: number } = {},
  ) =>
    notifications.add({
      kind: 'drop',
      type: 'relay',
      category: 'alert',
      title,
      body,
      link,
      dedupKey,
      cooldownMs,
    });

  /** Told once, and taken back when it is over. */
  function state(key: string, isSo: boolean, words: () => [title: string, body: string], link?: NoticeLink) {
    if (isSo === shown.has(key)) return;
    if (isSo) {
      shown.add(key);
      ofStream(...words(), key, { link });
    } else {
      shown.delete(key);
      notifications.resolveByKey(key);
    }
  }

  // An earlier run may have ended before they were.
  for (const key of [UNSEEN, PRIVATE, HELD, UPLOAD]) notifications.resolveByKey(key);

  /** `own` is empty for a server that the streamer gave no name. */
  function textOf({ text, otherwise = '' }: Alert, own: string, name: string, error: string) {
    const named = error.includes(own) ? error : t('{name}: {why}', { name: own, why: error });
    return t(text, { name, what: error ? named : t(otherwise, { name }) });
  }

  function note(
    { type }: RelayEvent,
    { id, platform, name, text }: Record<'id' | 'platform' | 'name' | 'text', string>,
  ) {
    const dedupKey = `local:drop:${id}`;
    if (type === 'relay_destination_reconnected' || type === 'relay_destination_live') {
      notifications.resolveByKey(dedupKey);
    }
    if (type !== 'relay_destination_failed') return;
    ofStream(t('{name} stopped during your stream', { name }), text, dedupKey, {
      link: { connections: platform },
      cooldownMs: COOLDOWN_MS,
    });
  }

  return {
    notify,
    /** What sent the stream can't come back as it is. It tries again and again, and `isNews` the first time. */
    keptOut(sentence: string, isNews: boolean) {
      if (isNews) notify(sentence, 'error');
      // It tries every few seconds.
      ofStream(t("Your stream can't go on"), sentence, KEPT_OUT, { link: HOME, cooldownMs: COOLDOWN_MS });
    },
    /** With each look: no platform is on that could have the stream. */
    unseen: (isSo: boolean) =>
      state(UNSEEN, isSo, () => [
        t('Nobody sees your stream'),
        t('No platform is on. Switch one on in Platforms, and it gets your stream at once.'),
      ]),
    /** With each look: an old private test keeps it from everybody. */
    stillPrivate: (isSo: boolean) =>
      state(
        PRIVATE,
        isSo,
        () => [
          t('Your stream is still private'),
          t('Your last private test never ended, so nobody sees this stream. Press Go live on Home.'),
        ],
        HOME,
      ),
    /** With each look: viewers wait for a stream that is away. */
    held: (isSo: boolean, words: () => [title: string, body: string]) => state(HELD, isSo, words, HOME),
    /** With each look: how the streamer's own line does. */
    line(destinations: readonly Sent[], isLive: boolean) {
      if (isLive) drops.look(destinations);
      else drops.forget();
      const [title, advice] = (isLive && weakUpload(destinations)) || ['', ''];
      state(UPLOAD, title !== '', () => [t(title), t(advice)]);
    },
    /** Viewers had it, and it is gone. `comesBack`: it may be there again in a moment. */
    lost(sentence: string, { comesBack = false } = {}) {
      notify(sentence, 'error');
      if (comesBack) ofStream(t('Your stream broke off'), sentence, BROKE_OFF, { link: HOME });
      else ofStream(t('Your stream ended'), sentence, 'local:obslost', { link: HOME });
    },
    tell(event: RelayEvent) {
      if (event.type === 'relay_feed_started') {
        notifications.resolveByKey(KEPT_OUT);
        notifications.resolveByKey(BROKE_OFF);
      }
      const facts = { relayPlatform: '', relayDestination: '', relayError: '', relayFeed: '' };
      if ('feed' in event) facts.relayFeed = event.feed;
      else {
        const { id, platform, name: typed } = event.destination;
        const own = nameWithPlatform(platform, typed);
        const name = own || t('A platform');
        const error = event.error?.message ?? '';
        const alert = ALERTS[event.type];
        const text = alert ? textOf(alert, own, name, error) : '';
        // What this PC did itself says nothing of the streamer's line.
        if (event.type === 'relay_destination_dropped' && event.error?.kind !== 'killed')
          drops.dropped(id, text);
        else if (alert && !(event.type === 'relay_destination_reconnected' && drops.isBack(id)))
          notify(text, alert.tone);
        guard('relay', 'drop notice', () => note(event, { id, platform, name, text }));
        facts.relayPlatform = platform;
        facts.relayDestination = typed || relayPlatformLabel(platform);
        facts.relayError = error;
      }
      emit({ type: event.type, platform: 'relay', ...facts });
    },
  };
}
export type Alerts = ReturnType<typeof createAlerts>;
