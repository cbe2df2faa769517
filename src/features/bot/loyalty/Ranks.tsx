/*
 * Draws the card where ranks are named and given the threshold at which each begins, measured in
 * watch hours or in currency. The stored tiers pass through usualRanks before they are shown, and
 * an edited list goes back through ranksToSave. Edits to a tier run from changeTier or changeTiers
 * to change and on to patchIn, each working on the newest settings and not on the list last drawn.
 */
import { useRef } from 'react';
import { rankTiers } from '#shared/settings/sendaroBot/index.ts';
import { currencyName, ranksToSave, usualRanks } from '#shared/settings/usualWords.ts';
import {
  CollapsibleCard,
  NumberBox,
  SelectMenu,
  tellIfFull,
  useNewRow,
} from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { RemoveButton } from '../parts/EntryCard.tsx';
import { NeedsCurrency } from '../parts/NeedsCurrency.tsx';
import { BotRow } from '../parts/rows.tsx';
import { type BotSettings, useBot } from '../useBot.ts';

type RankSettings = BotSettings['points']['ranks'];
type Tier = RankSettings['tiers'][number];

/** Twice as far as the last one. */
const nextThreshold = (tiers: readonly Tier[]) =>
  2 * Math.max(0, ...tiers.map(({ threshold }) => threshold)) || 10;

export function Ranks() {
  const { bot, patchIn } = useBot();
  const { name, ranks } = bot.points;
  const { enabled, basis } = ranks;
  // The list as shown, which can differ from what is stored: with no stored tiers, the first ranks
  // appear here.
  const tiers = usualRanks(ranks.tiers, viewerWords);
  const currency = currencyName(name, viewerWords);
  // Takes a function of the newest ranks and merges its result over them, so changing `basis`
  // keeps the tiers and the switch.
  const change = (next: (newest: RankSettings) => Partial<RankSettings>) =>
    patchIn('points', ({ ranks: newest }) => ({ ranks: { ...newest, ...next(newest) } }));
  // Makes the round trip: stored tiers to shown tiers, the edit, then back to the form for saving.
  // `next` therefore works on the same kind of list as the rows, and its indexes match theirs.
  const changeTiers = (next: (shown: Tier[]) => Tier[]) =>
    change(newest => ({ tiers: ranksToSave(next(usualRanks(newest.tiers, viewerWords)), viewerWords) }));
  // `with` returns a copy and throws on an index outside the list, so `index` has to be the
  // position of an existing tier.
  const changeTier = (index: number, fields: Partial<Tier>) =>
    changeTiers(newest => newest.with(index, { ...newest[index]!, ...fields }));
  const list = useRef<HTMLUListElement>(null);
  const expectRow = useNewRow(list, tiers.length);

  function add() {
    // Has to come first: at the limit, nothing may be added and no new row may be expected.
    if (tellIfFull(tiers, rankTiers.most)) return;
    // Called before the edit that lengthens the list, and only once it's certain that a row will
    // be added.
    expectRow();
    // Both the number and the threshold come from the newest list. With tiers from 0, 10 and 50,
    // the new one is "Rank 4" from 100. If no threshold is above 0, doubling gives 0 and the
    // fallback of 10 is used.
    changeTiers(all => [
      ...all,
      { name: viewerWords.t('Rank {n}', { n: all.length + 1 }), threshold: nextThreshold(all) },
    ]);
  }

  // Rows are keyed by position, since names can be edited and may repeat. An emptied threshold box
  // gives NaN, which `|| 0` turns into 0. The reminder about the currency shows only when ranks
  // are on and measured by it.
  return (
    <CollapsibleCard
      id="loyaltyRanks"
      title={t('Ranks (!rank)')}
      toggle={{ name: t('Ranks on'), isOn: enabled, turn: on => change(() => ({ enabled: on })) }}
      hintInline={t("!rank shows a viewer's rank and how far the next one is. !leaderboard lists the top 5.")}
    >
      <BotRow label={t('Measured by')}>
        <SelectMenu
          size="md"
          value={basis}
          options={[
            { value: 'watchtime', label: t('Watch time (hours)') },
            { value: 'points', label: t('Currency ({name})', { name: currency }) },
          ]}
          onChange={next => change(() => ({ basis: next }))}
        />
      </BotRow>
      {enabled && basis === 'points' && <NeedsCurrency />}
      <div className="bot-tiers">
        <header>
          <span>{t('Rank')}</span>
          <span>{t('From')}</span>
        </header>
        <ul ref={list}>
          {tiers.map((tier, index) => (
            <li key={index}>
              <input
                className="ui-input"
                maxLength={40}
                aria-label={t('Rank')}
                value={tier.name}
                onChange={({ target }) => changeTier(index, { name: target.value })}
              />
              <NumberBox
                deferred
                min={0}
                aria-label={t('{name} starts at', { name: tier.name || t('Rank') })}
                value={tier.threshold}
                onChange={({ target }) => changeTier(index, { threshold: target.valueAsNumber || 0 })}
              />
              <span className="sd-hint" translate={basis === 'points' ? 'no' : undefined}>
                {basis === 'watchtime' ? t('hours') : currency}
              </span>
              {/* Without any, the first ranks would come back. */}
              {tiers.length > 1 && (
                <RemoveButton
                  title={t('Remove rank')}
                  onRemove={() => changeTiers(newest => newest.toSpliced(index, 1))}
                />
              )}
            </li>
          ))}
        </ul>
      </div>
      <button type="button" className="ui-btn-secondary" onClick={add}>
        {t('+ Add rank')}
      </button>
    </CollapsibleCard>
  );
}
