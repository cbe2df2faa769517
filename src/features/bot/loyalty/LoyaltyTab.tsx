/*
 * Draws the settings page for the bot's loyalty currency. The page component puts an on/off switch
 * and a status line at the head and lays the cards out in two columns. The cards here read the
 * current settings from useBot and write back partial patches of the `points` section through
 * patchIn. Where a value sits in a nested object, the patch is mostly a function that spreads the
 * newest object first, so that one edit doesn't undo another.
 */
import './loyalty.css';
import type { ReactNode } from 'react';
import { canSpendOn, platformLabel } from '#shared/platforms/list.ts';
import { currencyName } from '#shared/settings/usualWords.ts';
import { CollapsibleCard, PlatformTogglePills, SavedInput } from '../../../components/controls/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { useGround } from '../parts/ground.ts';
import { NeedsCurrency } from '../parts/NeedsCurrency.tsx';
import { BotRow, NumberRow } from '../parts/rows.tsx';
import { type BotSettings, useBot, useBotEdits } from '../useBot.ts';
import { Balances } from './balances.tsx';
import { Ranks } from './Ranks.tsx';
import { Store } from './Store.tsx';
import { EARN_ON, loyaltyStanding } from './standing.ts';

type Points = BotSettings['points'];
/**
 * Picks out the keys of a section whose values are numbers, so a number row can't be tied to a
 * switch or a text. From `{ enabled: boolean; minBet: number }` it yields just 'minBet'.
 */
type NumberOf<Section> = { [Key in keyof Section]: Section[Key] extends number ? Key : never }[keyof Section];

const Columns = ({ children }: { children: ReactNode }) => <div className="bot-columns">{children}</div>;

function Currency() {
  const { bot, patchIn } = useBot();
  const { points } = bot;
  // The resolved name, not the raw `points.name`, goes into both the card's summary and the input,
  // so the two agree.
  const currency = currencyName(points.name, viewerWords);
  // Platforms that are turned on for earning but where canSpendOn says no. They add a second
  // sentence to the "Earn on" description. When there are none, that array entry is `false`, and
  // `filter(Boolean)` drops it before the join.
  const earnOnly = EARN_ON.filter(id => points.platforms[id] && !canSpendOn(id));
  // Makes a row for a number that sits directly on `points`, and patches that one field by its
  // name. Numbers deeper down, such as those of gambling, don't fit the type and have a helper of
  // their own.
  const number = (
    name: NumberOf<Points>,
    label: string,
    min: number,
    max: number,
    more?: { step?: number; hint?: string },
  ) => (
    <NumberRow
      label={label}
      min={min}
      max={max}
      {...more}
      value={points[name]}
      onChange={value => patchIn('points', { [name]: value })}
    />
  );
  // The pills hand back what was flipped, and that is laid over the newest platforms. With twitch
  // and kick on, `{ kick: false }` turns kick off and leaves twitch on. Replacing `platforms` with
  // the flipped part alone would lose the rest.
  return (
    <CollapsibleCard
      id="loyaltyCurrency"
      defaultOpen={points.enabled}
      title={t('Loyalty currency')}
      summary={<span translate="no">{currency}</span>}
      hintInline={t(
        'Viewers who chat earn currency over time and spend it on commands and rewards. They check their balance with !points.',
      )}
    >
      <BotRow label={t('Currency name')}>
        <SavedInput className="bot-short" value={currency} onSave={name => patchIn('points', { name })} />
      </BotRow>
      <BotRow
        wide
        label={t('Earn on')}
        description={[
          t(
            'Watch time counts on these too. Viewers of one name are different people until you link them below.',
          ),
          earnOnly.length > 0 &&
            t("Viewers on {platforms} earn points, but can't spend them there.", {
              platforms: formatList(earnOnly.map(platformLabel)),
            }),
        ]
          .filter(Boolean)
          .join(' ')}
      >
        <PlatformTogglePills
          value={points.platforms}
          keys={EARN_ON}
          onChange={flipped =>
            patchIn('points', newest => ({ platforms: { ...newest.platforms, ...flipped } }))
          }
        />
      </BotRow>
      <Columns>
        {number('intervalMin', t('Pay every (min)'), 1, 60)}
        {number('amountPerInterval', t('Amount each time'), 0, 1000, { step: 5 })}
        {number('subMultiplier', t('Subs earn ×'), 1, 10, {
          hint: t('Subscribers earn this many times the amount.'),
        })}
        {number('activeWindowMin', t('Chatted within (min)'), 1, 120, {
          hint: t('Only viewers who chatted this recently get paid.'),
        })}
      </Columns>
    </CollapsibleCard>
  );
}

function Gambling() {
  const { bot, patchIn } = useBot();
  const { gambling } = bot.points;
  // Spreads the newest gambling settings under the changed fields, so each caller names just what
  // it changes.
  const change = (fields: Partial<Points['gambling']>) =>
    patchIn('points', newest => ({ gambling: { ...newest.gambling, ...fields } }));
  // Each of these rows starts at 1. The two chances also stop at 99, so the controls offer neither
  // a certain win nor a certain loss.
  const number = (name: NumberOf<Points['gambling']>, label: string, max: number, step = 1) => (
    <NumberRow
      label={label}
      min={1}
      max={max}
      step={step}
      value={gambling[name]}
      onChange={value => change({ [name]: value })}
    />
  );
  // The reminder about the currency appears only while gambling is on. The number rows are passed
  // to the card either way, so they don't depend on the switch.
  return (
    <CollapsibleCard
      id="loyaltyGambling"
      title={t('Gambling (!gamble, !slots, !roulette)')}
      toggle={{
        name: t('Gambling on'),
        isOn: gambling.enabled,
        // Goes through `change`, so the odds and bet limits are kept while gambling is off and are
        // there again when it returns.
        turn: enabled => change({ enabled }),
      }}
      hintInline={t(
        '!gamble <amount|all> doubles the bet on a win. !slots <bet> pays 2× for a pair and 5× for three of a kind.',
      )}
    >
      {gambling.enabled && <NeedsCurrency />}
      <Columns>
        {number('winChance', t('!gamble win %'), 99)}
        {number('minBet', t('Smallest bet'), 1000)}
        {number('maxBet', t('Largest bet'), 100_000, 100)}
        {number('rouletteSurvive', t('!roulette survive %'), 99)}
        {number('rouletteTimeoutSec', t('!roulette timeout (seconds)'), 600, 5)}
      </Columns>
    </CollapsibleCard>
  );
}

function Betting() {
  const { bot, patchIn } = useBot();
  return (
    <CollapsibleCard
      id="loyaltyBetting"
      title={t('Betting and duels (!bet, !duel)')}
      toggle={{
        name: t('Betting on'),
        isOn: bot.points.betting.enabled,
        // Sends a fresh betting object that holds just `enabled`, with nothing spread in. The
        // gambling switch does spread, as it has numbers to keep.
        turn: enabled => patchIn('points', { betting: { enabled } }),
      }}
      hintInline={t(
        'Mods open a bet with !bet open Win | Lose, viewers join with !bet 1 500, and mods settle it with !bet winner 1 (winners split the pot) or !bet cancel (refunds). A duel: !duel @user 100, answered with !duel accept; a coin flip takes the stake.',
      )}
    >
      {bot.points.betting.enabled && <NeedsCurrency />}
    </CollapsibleCard>
  );
}

/**
 * Reads through useGround, because the status line needs more than the bot's settings: it also
 * asks which platforms are connected. The cards take no props and fetch their own settings.
 */
export default function LoyaltyTab() {
  const ground = useGround();
  const { patchIn } = useBotEdits();
  return (
    <>
      <PageHead
        standing={loyaltyStanding(ground)}
        toggle={{
          name: t('Currency on'),
          isOn: ground.bot.points.enabled,
          // Patches `enabled` alone, so the name, amounts and platforms aren't part of this edit.
          turn: enabled => patchIn('points', { enabled }),
        }}
      />
      <div className="panel-columns roomy">
        <div>
          <Currency />
          <Gambling />
          <Betting />
        </div>
        <div>
          <Ranks />
          <Store />
          <Balances />
        </div>
      </div>
    </>
  );
}
