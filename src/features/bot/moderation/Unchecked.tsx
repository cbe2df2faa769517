import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { type BotSettings, useBot } from '../useBot.ts';

interface Reason {
  text: string;
  /** What mends it, and how that is called. */
  mend: string;
  change: (newest: BotSettings) => Partial<BotSettings>;
}

/** Why the filters let everybody pass; null when they don't. `exempt`: the role that one filter spares. */
function whyUnchecked({ autoMod, strictFollowerCheck }: BotSettings, exempt?: string): Reason | null {
  const { enabled, permitRole, platforms } = autoMod;
  const changed = (fields: Partial<typeof autoMod>) => (newest: BotSettings) => ({
    autoMod: { ...newest.autoMod, ...fields },
  });
  if (exempt !== undefined && !enabled) {
    return {
      text: t('Auto-mod is off, so this filter removes nothing.'),
      mend: t('Turn on auto-mod'),
      change: changed({ enabled: true }),
    };
  }
  if (permitRole === 'everyone') {
    return {
      text: t('The trusted role is everyone, so nobody is checked.'),
      mend: t('Trust subs and mods only'),
      change: changed({ permitRole: 'sub' }),
    };
  }
  if (platforms.twitch && !strictFollowerCheck && [permitRole, exempt].includes('follower')) {
    return {
      text: t('Followers are trusted, and on Twitch everyone counts as one. Nobody is checked there.'),
      mend: t('Check who really follows'),
      change: () => ({ strictFollowerCheck: true }),
    };
  }
  return null;
}

/** Says it where a filter is set, with the switch that ends it. */
export function Unchecked({ exempt }: { exempt?: string }) {
  const { bot, patch } = useBot();
  const reason = whyUnchecked(bot, exempt);
  return (
    reason && (
      <Notice
        tone="warning"
        action={
          <NoticeButton isMain onClick={() => patch(reason.change)}>
            {reason.mend}
          </NoticeButton>
        }
      >
        {reason.text}
      </Notice>
    )
  );
}
