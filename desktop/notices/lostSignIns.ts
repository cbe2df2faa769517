import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { own } from '#shared/settings/rules.ts';
import { inARow } from '#shared/written.ts';
import { type Notifications, SIGN_IN_NOTICE } from './notifications.ts';

const KEY = 'auth_fail:saved';
/** Who has left a platform for good isn't reminded of it at every start. */
const AGAIN_MS = 30 * 24 * 60 * 60 * 1000;

const SIGN_INS = {
  twitch: ['twitchAuth', 'tokens'],
  youtube: ['youtubeAuth', 'tokens'],
  kick: ['kickAuth', 'tokens'],
  instagram: ['instagramAuth', 'session'],
} as const;

interface Settings {
  /** The places of secrets that didn't open when the settings were read. */
  stillSealed(): string[];
  onPersist(listener: () => void): void;
}

/**
 * Settings that were copied to a new PC, or whose system password was reset, keep their sign-ins sealed. Each platform
 * then looks as if it had never been set up, and the chat stays empty.
 */
export function tellLostSignIns(
  settings: Settings,
  { add, resolveByKey }: Pick<Notifications, 'add' | 'resolveByKey'>,
  t: Translate,
) {
  const sealed = new Set(settings.stillSealed());
  const lost = Object.entries(SIGN_INS).filter(([, place]) => sealed.has(place.join('.')));
  if (lost.length === 0) return void resolveByKey(KEY);
  add({
    ...SIGN_IN_NOTICE,
    title: t('Sign in to your platforms again'),
    body: t(
      "Sendaro can't open the sign-ins that it had saved for {platforms}. That happens on a new PC, or after its password was reset. Open Platforms and sign in again.",
      { platforms: inARow(lost.map(([id]) => platformLabel(id))) },
    ),
    link: { tab: 'connections' },
    dedupKey: KEY,
    cooldownMs: AGAIN_MS,
  });

  let isOver = false;
  settings.onPersist(() => {
    if (isOver || lost.some(([, [slice, member]]) => !own(own(settings, slice), member))) return;
    isOver = true;
    resolveByKey(KEY);
  });
}
