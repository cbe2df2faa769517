/*
 * Puts the busiest slot of the week into a sentence and draws the whole week beneath it. The grid,
 * the best slot and the usual stream times come ready from busyGrid through the page, while the
 * overview only decides through Loaded whether they may be shown yet.
 */
import { MutedText, SectionCard } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { WeekGrid } from '../charts/WeekGrid.tsx';
import { hourName } from '../formats.ts';
import { Loaded } from '../parts/Loaded.tsx';
import type { Asked } from '../useAsked.ts';
import { type BusyGrid, slotName, startOf } from './busyGrid.ts';
import type { Overview } from './totals.ts';

/** The week of chat, with the times at which the streamer is live anyway. */
export function BusiestTimeCard({ overview, busy }: { overview: Asked<Overview>; busy: BusyGrid }) {
  // isUsual answers for any slot, while best.isUsual below is the answer already taken for the
  // busiest one.
  const { grid, best, isUsual } = busy;
  // Stays null when best is null, which is how busyGrid reports a week without chat. The grid is
  // then replaced by a short text.
  const said =
    best &&
    (best.isUsual
      ? t('Your busiest time is {when}, and you already stream then.', { when: slotName(best) })
      : t("Your busiest time is {when}. You don't usually stream then.", { when: slotName(best) }));
  return (
    <SectionCard title={t('When chat is busiest')}>
      <Loaded of={overview}>
        {() =>
          said ? (
            <>
              <p className="overview-said">{said}</p>
              <WeekGrid
                label={said}
                cells={grid}
                heads={grid[0]!.map((_, part) => hourName(startOf({ day: 0, part })))}
                tipOf={(day, part) =>
                  `${slotName({ day, part })}: ${tp(grid[day]![part]!, '{count} chat', '{count} chats')}`
                }
                isMarked={(day, part) => isUsual({ day, part })}
              />
              <p className="sd-hint overview-usual">
                <i /> {t('When you usually stream')}
              </p>
            </>
          ) : (
            <MutedText center>{t('No chat in this range yet.')}</MutedText>
          )
        }
      </Loaded>
    </SectionCard>
  );
}
