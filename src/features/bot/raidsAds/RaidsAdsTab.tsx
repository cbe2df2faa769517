/*
 * Shows the settings for Twitch raids and ad breaks under a head that sums up whether they work.
 * Values come straight from the bot's settings on each render, and every control writes a single
 * field back through patchIn, so the page keeps no state of its own. The message editors appear
 * only while their switch is on.
 */
import { SectionCard } from '../../../components/controls/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useGround } from '../parts/ground.ts';
import { ReplyInput } from '../parts/ReplyInput.tsx';
import { BotRow, SwitchLine } from '../parts/rows.tsx';
import { AD_TOKENS, VIEWER_TOKENS } from '../parts/tokens.ts';
import { useBot } from '../useBot.ts';
import { raidsAdsStanding } from './standing.ts';

/** The store keeps no more of it. */
const MOST_LETTERS = 300;

/**
 * Must stay the default export, as pages.ts loads this module by a dynamic import.
 */
export default function RaidsAdsTab() {
  const { bot, patchIn } = useBot();
  // Switching a feature off patches only its flag. The template isn't part of that patch, so
  // hiding its editor doesn't clear the text.
  const { raid, ads } = bot;
  // useGround is a hook called inside the markup. That works because this return is always
  // reached; moving it into one of the conditional blocks would change the order of hooks between
  // renders.
  return (
    <>
      <PageHead standing={raidsAdsStanding(useGround())} />
      <SectionCard title={t('Raids')} hintInline={t('When someone raids your Twitch channel.')}>
        <SwitchLine
          label={t('Shout them out')}
          checked={raid.autoShoutout}
          onChange={autoShoutout => patchIn('raid', { autoShoutout })}
        />
        {raid.autoShoutout && (
          <BotRow
            wide
            label={t('Thank-you message')}
            description={t("{user} = the raider. Leave blank to send only Twitch's own shoutout.")}
          >
            <ReplyInput
              value={raid.shoutoutTemplate}
              tokens={VIEWER_TOKENS}
              samples={{ value: '25' }}
              maxLength={MOST_LETTERS}
              onChange={shoutoutTemplate => patchIn('raid', { shoutoutTemplate })}
            />
          </BotRow>
        )}
        <SwitchLine
          label={t('Delay the next ad')}
          description={t(
            "Pushes your next ad break back so raiders don't land on an ad. Twitch allows 3 a day.",
          )}
          checked={raid.autoAdSnooze}
          onChange={autoAdSnooze => patchIn('raid', { autoAdSnooze })}
        />
      </SectionCard>
      <SectionCard
        title={t('Ads')}
        hintInline={t(
          'Posts in chat when a Twitch ad break starts. If nothing posts, reconnect Twitch once so the app may see ad breaks. Subs and Turbo viewers never see ads, so say "an ad break is running" rather than "you will see ads". Viewers can check the next one with !adtimer.',
        )}
      >
        <SwitchLine
          label={t('Post when ads start')}
          checked={ads.alertOnStart}
          onChange={alertOnStart => patchIn('ads', { alertOnStart })}
        />
        {ads.alertOnStart && (
          <BotRow
            wide
            label={t('Message')}
            description={t(
              '{value} = the longest the break can run, in seconds. Left blank, the standard message is posted.',
            )}
          >
            <ReplyInput
              value={ads.startTemplate}
              tokens={AD_TOKENS}
              samples={{ value: '90' }}
              maxLength={MOST_LETTERS}
              onChange={startTemplate => patchIn('ads', { startTemplate })}
            />
          </BotRow>
        )}
      </SectionCard>
    </>
  );
}
