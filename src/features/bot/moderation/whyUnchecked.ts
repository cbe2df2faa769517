import type { PlatformId } from '#shared/platforms/ids.ts';
import { t } from '../../../i18n/index.ts';
import type { BotSettings } from '../useBot.ts';

interface Reason {
  text: string;
  /** What mends it, and how that is called. */
  mend: string;
  change: (newest: BotSettings) => Partial<BotSettings>;
  /** The only platform where it is so. */
  only?: PlatformId;
}
/** Why the filters let everybody pass; null when they don't. `exempt`: the role that one filter spares. */
export function whyUnchecked({ autoMod, strictFollowerCheck }: BotSettings, exempt?: string): Reason | null {
  const { enabled, permitRole, platforms } = autoMod;
  if (exempt !== undefined && !enabled) {
    return {
      text: t('Auto-mod is off, so this filter removes nothing.'),
      mend: t('Turn on auto-mod'),
      change: newest => ({ autoMod: { ...newest.autoMod, enabled: true } }),
    };
  }
  if (permitRole === 'everyone') {
    return {
      text: t('The trusted role is everyone, so nobody is checked.'),
      mend: t('Trust subs and mods only'),
      change: newest => ({ autoMod: { ...newest.autoMod, permitRole: 'sub' } }),
    };
  }
  if (platforms.twitch && !strictFollowerCheck && [permitRole, exempt].includes('follower')) {
    return {
      text: t('Followers are trusted, and on Twitch everyone counts as one. Nobody is checked there.'),
      mend: t('Check who really follows'),
      change: () => ({ strictFollowerCheck: true }),
      only: 'twitch',
    };
  }
  return null;
}
