/*
 * Lists the bot's timers, adds new ones and sets the gap between any two of them. The timers come
 * from the settings, while this tab itself remembers which cards are open and which timer was
 * added last. Cards write their own edits to the settings; they come back here just to open or
 * close. With no timers the list gives way to sample cards, drawn by the same component from
 * made-up timers that are not stored.
 */
import { useCallback, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { newId } from '#shared/settings/rules.ts';
import { type BotTimer, botTimers } from '#shared/settings/sendaroBot/index.ts';
import { MutedText, SectionCard, tellIfFull } from '../../../components/controls/index.ts';
import { PageHead, Sample } from '../../../components/page/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { useGround } from '../parts/ground.ts';
import { MoreSettings } from '../parts/MoreSettings.tsx';
import { NumberRow } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import { timersStanding } from './standing.ts';
import { TimerCard } from './TimerCard.tsx';

/**
 * What a new timer starts with. It is switched on and has words, so it counts as running at once.
 * Each call makes a new id, which the list uses as key and the edits use to find the timer.
 */
const newTimer = (): BotTimer => ({
  id: newId('tmr_'),
  name: t('New timer'),
  messages: [viewerWords.t("Don't forget to follow!")],
  cycleMode: 'sequential',
  intervalMin: 15,
  intervalJitterMin: 0,
  offsetMin: 0,
  minChatLines: 5,
  noRepeatPerStream: false,
  onlyWhenLive: false,
  games: [],
  schedule: undefined,
  account: 'inherit',
  enabled: true,
});

/**
 * Name, message and minutes between posts, in the order that sampleTimers takes them apart.
 */
const SAMPLES = [
  [verbatim('Discord'), verbatim('discord.gg/…'), 30],
  [verbatim('Schedule'), verbatim('Streaming every Friday at 8 pm'), 45],
  [verbatim('Song requests'), verbatim('Type !play and the name of a song'), 20],
  [verbatim('Water'), verbatim('Time to drink something'), 60],
  [verbatim('Videos'), verbatim('The best moments are on YouTube'), 40],
] as const;
/**
 * Six cards in all: the one with the empty name falls back to the card's general title and keeps
 * the default message, the other five take theirs from the table.
 */
const sampleTimers = (): BotTimer[] => [
  { ...newTimer(), name: '' },
  ...SAMPLES.map(([name, line, intervalMin]) => ({ ...newTimer(), name, messages: [line], intervalMin })),
];

export default function TimersTab() {
  const { bot, patch } = useBot();
  const { timers, timerSpacingSec } = bot;
  const standing = timersStanding(useGround());
  // Ids and not places in the list, so the same cards stay open when a timer above them is
  // removed.
  const [open, setOpen] = useState<readonly string[]>([]);
  // Just the latest one is marked as new; adding another takes the mark from the one before.
  const [added, setAdded] = useState('');

  function add() {
    if (tellIfFull(timers, botTimers.most)) return;
    // Made once, ahead of the three updates: the same id has to mark the card as new, open it and
    // stand in the stored list. Calling newTimer inside the patch would give the stored one a
    // different id.
    const timer = newTimer();
    setAdded(timer.id);
    setOpen(ids => [...ids, timer.id]);
    patch(newest => ({ timers: [...newest.timers, timer] }));
  }
  // Stays the same function for the life of the tab, which lets the memo on the cards work. It can
  // do without dependencies because it gets the current ids from setOpen and reads none from the
  // draw.
  const turn = useCallback(
    (id: string, on: boolean) => setOpen(ids => (on ? [...ids, id] : ids.filter(one => one !== id))),
    [],
  );

  return (
    <>
      {timers.length > 0 && <PageHead standing={standing} />}
      <SectionCard
        title={t('Timers [bot]')}
        hint={t('Messages the bot posts on a schedule, like your socials every 20 minutes.')}
        action={
          <button type="button" className="ui-btn ui-btn-sm" onClick={add}>
            {t('+ Add timer')}
          </button>
        }
      >
        {timers.length === 0 && (
          <>
            <MutedText>{t('None yet. Add one to post a message on a schedule.')}</MutedText>
            <Sample>
              <ul className="sd-list">
                {sampleTimers().map(timer => (
                  <TimerCard key={timer.id} timer={timer} open={false} isNew={false} onOpen={() => {}} />
                ))}
              </ul>
            </Sample>
          </>
        )}
        <ul className="sd-list">
          {timers.map(timer => (
            <TimerCard
              key={timer.id}
              timer={timer}
              open={open.includes(timer.id)}
              isNew={timer.id === added}
              onOpen={turn}
            />
          ))}
        </ul>
      </SectionCard>
      <MoreSettings
        topics={[
          {
            title: t('Gap between timers'),
            summary:
              timerSpacingSec > 0
                ? t('At least {n}s between any two timers', { n: timerSpacingSec })
                : t('Off. Timers can post right after each other'),
            body: (
              <NumberRow
                label={t('Gap (seconds)')}
                hint={t('Stops two timers that line up from posting back to back. 0 = off.')}
                min={0}
                max={300}
                step={5}
                value={timerSpacingSec}
                onChange={seconds => patch({ timerSpacingSec: seconds })}
              />
            ),
          },
        ]}
      />
    </>
  );
}
