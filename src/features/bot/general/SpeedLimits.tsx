/*
 * Lets the streamer set how fast the bot posts on each platform and what happens when its queue is
 * full. SpeedLimits draws one Limit for each chat it is given. A Limit reads its rule with rateOf,
 * and each edit goes through change, which builds the new rule with withRate and saves it under
 * the platform's id. YouTube gets a single field for the pause between messages, while the others
 * get a message count and a time span.
 */
import { useState } from 'react';
import type { RateLimitRule } from '#shared/settings/sendaroBot/index.ts';
import {
  Field,
  NumberBox,
  PlatformIcon,
  SelectMenu,
  StatusPill,
} from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { optionsOf } from '../parts/choices.ts';
import { useBot } from '../useBot.ts';
import type { Chat } from './chats.ts';
import { leastSeconds, rateOf, withRate } from './rates.ts';

/**
 * The values are saved as onDrop in the platform's rule.
 */
const DROPS = [
  {
    value: 'newest',
    label: msg('Drop newest'),
    hint: msg('Keep the queue; discard the incoming message.'),
  },
  {
    value: 'oldest',
    label: msg('Drop oldest'),
    hint: msg('Discard the longest-waiting queued message.'),
  },
] as const;

/**
 * A rule of 20 messages per 6 seconds reads "20 / 6s". GeneralTab uses this for its summary too,
 * so both places word a limit alike.
 */
export const rateText = ({ maxMessages, perSeconds }: RateLimitRule) =>
  t('{messages} / {seconds}s', { messages: maxMessages, seconds: perSeconds });

function Limit({ id, label }: Pick<Chat, 'id' | 'label'>) {
  const { bot, patchIn } = useBot();
  // Kept per platform, so opening the queue settings of one leaves the others closed.
  const [showsQueue, setShowsQueue] = useState(false);
  // Changes only the hint under the YouTube field; the range of 60 to 600 seconds is the same
  // either way.
  const hasOwnProject = useLive('youtubeAuth', auth => auth.clientIdOverride);
  const rate = rateOf(bot.rateLimits, id);
  // Starts from the newest limits and not from the rate of this render, so two quick edits to
  // different fields of one platform both survive. The patch holds this platform's key alone.
  const change = (fields: Partial<RateLimitRule>) =>
    patchIn('rateLimits', newest => ({ [id]: withRate(newest, id, fields) }));

  // Called as a plain function, not rendered as a component. A component defined inside Limit
  // would be a new type on every render, and React would then remount its input and lose the
  // focus. The name picks both the value shown and the field written, and fractions are rounded,
  // so 2.6 is passed on as 3.
  const number = (
    text: string,
    name: 'maxMessages' | 'perSeconds' | 'queueMax',
    min: number,
    max: number,
    step = 1,
  ) => (
    <Field
      label={text}
      hint={
        name === 'queueMax' &&
        t('Messages waiting their turn before the oldest or newest is dropped. 0 means no limit.')
      }
    >
      <NumberBox
        deferred
        min={min}
        max={max}
        step={step}
        value={rate[name]}
        onChange={({ target }) => change({ [name]: Math.round(target.valueAsNumber) })}
      />
    </Field>
  );

  // The lower bound of the seconds field depends on the message count through leastSeconds, so it
  // can move when the count is changed. The upper bound stays at 120.
  return (
    <section className="sd-well sd-stack">
      <header>
        <PlatformIcon platform={id} size={16} isNamed />
        <h3>{label}</h3>
        <StatusPill dot={false} title={t('Current limit')}>
          {rateText(rate)}
        </StatusPill>
      </header>
      {id === 'youtube' ? (
        <>
          {number(t('One message every (seconds)'), 'perSeconds', 60, 600, 10)}
          <p className="sd-hint">
            {hasOwnProject
              ? t(
                  'Your own Google project has room for some 190 messages a day, so the bot posts at most one a minute there. Slower is fine.',
                )
              : t(
                  'YouTube allows only a small number of messages a day for all Sendaro streamers together, so the bot posts at most one a minute there. Slower is fine.',
                )}
          </p>
        </>
      ) : (
        <>
          {number(t('Messages [count]'), 'maxMessages', 1, 20)}
          {number(t('Every (seconds)'), 'perSeconds', leastSeconds(id, rate.maxMessages), 120)}
        </>
      )}
      {id === 'twitch' && (
        <p className="sd-hint">
          {t(
            'A bot that moderates your channel may post 100 messages in 30 seconds on Twitch, and is blocked for more. In a lively chat, 20 every 6 seconds keep its answers on time.',
          )}
        </p>
      )}
      <button
        type="button"
        className="sd-link"
        aria-expanded={showsQueue}
        onClick={() => setShowsQueue(!showsQueue)}
      >
        {t("When it's busy")}
      </button>
      <Collapse show={showsQueue}>
        <div className="sd-stack">
          {number(t('Queue holds'), 'queueMax', 0, 200)}
          <Field label={t("When it's full")}>
            <SelectMenu
              size="md"
              value={rate.onDrop}
              options={optionsOf(DROPS)}
              onChange={onDrop => change({ onDrop })}
            />
          </Field>
        </div>
      </Collapse>
    </section>
  );
}

export const SpeedLimits = ({ chats }: { chats: readonly Chat[] }) => (
  <>
    <p className="sd-hint">
      {t(
        'How fast the bot may post. Extra messages wait in a queue instead of being lost. What you type yourself goes first, and greetings go last.',
      )}
    </p>
    <div className="bot-limits">
      {chats.map(({ id, label }) => (
        <Limit key={id} id={id} label={label} />
      ))}
    </div>
  </>
);
