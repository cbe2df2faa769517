/*
 * Draws one card per bot feature, with a badge for its state and a way to its settings.
 * FeatureCards takes the bot settings and the standing of most cards from one useGround value, and
 * its links open other tabs through openTab. Greetings is the exception: it has no tab to open, so
 * its settings unfold inside the card and are written with patchIn. FeatureCard is the shared
 * layout and keeps no state.
 */
import { type ReactNode, useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { onOff, PlatformTogglePills, StatusPill } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import type { Standing } from '../../../components/page/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { commandCount, commandsStanding } from '../commands/standing.ts';
import { loyaltyStanding } from '../loyalty/standing.ts';
import { filterCount, moderationStanding } from '../moderation/standing.ts';
import { useGround } from '../parts/ground.ts';
import { ReplyInput } from '../parts/ReplyInput.tsx';
import { BotRow, SwitchLine } from '../parts/rows.tsx';
import { VIEWER_TOKENS } from '../parts/tokens.ts';
import { runningTimers, timersStanding } from '../timers/standing.ts';
import { useBot } from '../useBot.ts';
import { greetingsStanding } from './standing.ts';

/**
 * The optional parts are independent of each other: Giveaways passes neither badge nor standing,
 * and Greetings passes an action and children where the other cards pass a link.
 */
interface FeatureCardProps {
  title: string;
  /** What is on, in a few words. */
  badge?: string;
  /** Its colour, and what is wrong. */
  standing?: Standing;
  /**
   * The tab is the id handed to openTab, so it has to match a tab that the app knows.
   */
  link?: { text: string; tab: string };
  action?: ReactNode;
  about: string;
  children?: ReactNode;
}

/**
 * The standing colours the badge, so without a badge no pill shows at all. Its text is a tooltip
 * on the pill, and a warning is also printed below the description, where it can be read without
 * hovering. A card with a badge but no standing still gets the dot, since only the neutral tone
 * hides it.
 */
const FeatureCard = ({ title, badge, standing, link, action, about, children }: FeatureCardProps) => (
  <section className="bot-feature">
    <header>
      <h3>{title}</h3>
      {badge && (
        <StatusPill tone={standing?.tone} dot={standing?.tone !== 'neutral'} title={standing?.says}>
          {badge}
        </StatusPill>
      )}
    </header>
    <p className="sd-hint">{about}</p>
    {standing?.tone === 'warning' && (
      <p className="sd-hint" data-tone="warning">
        {standing.says}
      </p>
    )}
    {link && (
      <button type="button" className="sd-link" onClick={() => openTab(link.tab)}>
        {link.text}
      </button>
    )}
    {action}
    {children}
  </section>
);

/**
 * Edits go through the function form of patchIn, which builds the nested firstTime and platforms
 * records from the newest settings. Spreading the values of this render instead could undo a
 * change made in between, such as a template edit followed quickly by a switch.
 */
function Greetings({ talk }: { talk: readonly PlatformId[] }) {
  const { bot, patchIn } = useBot();
  // Only unfolds the editor; it is not saved, so the card starts closed on each mount.
  const [isEditing, setEditing] = useState(false);
  const { enabled, firstTime, platforms } = bot.greetings;
  // Two flags must both be true. With enabled true and firstTime.enabled false the badge and the
  // switch read off, so the switch writes both flags at once; setting just one could leave it
  // looking stuck.
  const isOn = enabled && firstTime.enabled;
  // useGround is a hook although it is called inside a JSX attribute below. It has to run on every
  // render, so don't put an early return above this or make that attribute conditional.
  return (
    <FeatureCard
      title={t('Greetings')}
      badge={onOff(isOn)}
      standing={greetingsStanding(useGround())}
      about={t('Says hi the first time someone ever chats.')}
      action={
        <button
          type="button"
          className="sd-link"
          aria-expanded={isEditing}
          onClick={() => setEditing(!isEditing)}
        >
          {t('Edit greeting')}
        </button>
      }
    >
      <Collapse show={isEditing} gap={10}>
        <div className="sd-stack">
          <SwitchLine
            label={t('Welcome newcomers')}
            checked={isOn}
            onChange={on =>
              patchIn('greetings', newest => ({
                enabled: on,
                firstTime: { ...newest.firstTime, enabled: on },
              }))
            }
          />
          <BotRow
            wide
            label={t('Greeting')}
            hint={t(
              "Moderators, VIPs, subscribers and long-time Twitch followers aren't greeted. When many newcomers come at once, only the first five are, and on YouTube at most ten an hour. After a raid, the bot's thank-you greets everyone for three minutes.",
            )}
          >
            <ReplyInput
              value={firstTime.template}
              tokens={VIEWER_TOKENS}
              maxLength={300}
              onChange={template =>
                patchIn('greetings', newest => ({ firstTime: { ...newest.firstTime, template } }))
              }
            />
          </BotRow>
          <BotRow wide label={t('Greet on')}>
            {talk.length > 0 ? (
              <PlatformTogglePills
                value={platforms}
                keys={talk}
                onChange={flipped =>
                  patchIn('greetings', newest => ({ platforms: { ...newest.platforms, ...flipped } }))
                }
              />
            ) : (
              <p className="sd-hint">{t('Switch on a chat at the top of this page first.')}</p>
            )}
          </BotRow>
        </div>
      </Collapse>
    </FeatureCard>
  );
}

/** All that the bot can do, and whether it does. */
export function FeatureCards({ talk }: { talk: readonly PlatformId[] }) {
  // Passed whole to the standing functions, while the badges read bot from the same object, so a
  // badge and its colour describe the same settings.
  const ground = useGround();
  const { bot } = ground;
  const running = runningTimers(bot);
  // Undefined when no timer runs, which switches the card to its "None" badge, the general
  // description and the "Add a timer" link. With two running timers the badge counts 2, but the
  // description shows the name and interval of the first alone. A timer with an empty name gets
  // the general word for a timer.
  const [first] = running;
  return (
    <>
      <h2 className="ui-section-title">{t('What the bot does')}</h2>
      <div className="bot-features">
        <Greetings talk={talk} />
        <FeatureCard
          title={t('Commands')}
          badge={tp(commandCount(bot), '{count} on', '{count} on')}
          standing={commandsStanding(ground)}
          about={t('!uptime, !so, !clip, !followage and your own.')}
          link={{ text: t('Open commands'), tab: 'sendaroBotCommands' }}
        />
        <FeatureCard
          title={t('Timers [bot]')}
          badge={first ? t('{count} running', { count: running.length }) : t('None')}
          standing={timersStanding(ground)}
          about={
            first
              ? t('"{name}" every {min} minutes, when chat is active.', {
                  name: first.name || t('Timer [bot]'),
                  min: first.intervalMin,
                })
              : t('Posts a message every few minutes, like a follow reminder.')
          }
          link={{ text: first ? t('Open timers') : t('Add a timer'), tab: 'sendaroBotTimers' }}
        />
        <FeatureCard
          title={t('Moderation')}
          badge={
            bot.autoMod.enabled ? tp(filterCount(bot), '{count} filter on', '{count} filters on') : t('Off')
          }
          standing={moderationStanding(ground)}
          about={t('Removes links, spam and banned words.')}
          link={{ text: t('Open moderation'), tab: 'sendaroBotModeration' }}
        />
        <FeatureCard
          title={t('Loyalty points')}
          badge={onOff(bot.points.enabled)}
          standing={loyaltyStanding(ground)}
          about={t('Viewers earn points for watching and spend them on rewards.')}
          link={{ text: bot.points.enabled ? t('Open loyalty') : t('Set up'), tab: 'sendaroBotLoyalty' }}
        />
        <FeatureCard
          title={t('Giveaways')}
          about={t('Viewers type a word to enter, you draw a winner.')}
          link={{ text: t('Open giveaways'), tab: 'sendaroBotGiveaway' }}
        />
      </div>
    </>
  );
}
