/*
 * Lets the streamer add, arrange and style countdowns. The panel's state starts from the saved
 * settings, is replaced by the app's answer, and is then kept current by the frames in `changes`.
 * Edits to the switch and the look go through `useEdits` to one config request, after which the
 * state is asked for again. The cards get `ask` as `reload` for the same purpose.
 */
import './timerPage.css';
import { Plus } from 'lucide-react';
import type { Body, Frame } from '#shared/contract/index.ts';
import { sanitizeTimerItems } from '#shared/settings/timers.ts';
import { SectionCard, tellIfFull, useOpenCards } from '../../../components/controls/index.ts';
import { SourceCard } from '../../../components/look/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { usePanel } from '../../../live/panel.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { apiRequest } from '../../../services/api.ts';
import { arrives, useEdits } from '../page/useEdits.ts';
import { askForTimers, type Timers, timerChanges } from './feed.ts';
import { timersStanding } from './standing.ts';
import { TimerCard } from './TimerCard.tsx';
import { TimerLookEditor } from './TimerLookEditor.tsx';

/**
 * Adds the settings frame to the changes that the overlay follows, so the switch and the look here
 * keep up with a change made elsewhere. The timers themselves are not taken from that frame:
 * settings items lack the `serverNow` that a `StreamTimerView` has.
 */
const changes = {
  ...timerChanges,
  settings: (state: Timers, { settings: { timers } }: Frame<'settings'>): Timers => ({
    ...state,
    enabled: timers.enabled,
    look: timers.overlay,
  }),
};

/** Countdowns, also those that grow while viewers support the stream. */
export default function TimerPage() {
  const { value, ask } = usePanel<Timers>(askForTimers, changes);
  const { items, enabled, overlay } = useSetting('timers');
  // Until the app has answered, what the window knows of them.
  const known = items.map(timer => ({ ...timer, serverNow: 0 }));
  // `saved` gathers what is left after the first two fields: `enabled` and `look`. The fallback
  // has the same shape as `Timers`, so the code below needn't know whether the app has answered.
  const { timers, clockOffset, ...saved } = value ?? {
    timers: known,
    clockOffset: 0,
    enabled,
    look: overlay,
  };
  const { list, isOpen, toggle, markAdding } = useOpenCards(timers);
  const { source } = useStreamAppWords();
  // `finally` asks again after a failure too, so the page returns to what the app really has. The
  // error still reaches the caller.
  const save = (body: Body<'POST /api/timers/config'>) =>
    apiRequest('POST /api/timers/config', { body }).finally(ask);
  // The look is wrapped as `overlay`, the name that the request uses for it. The switch has its
  // own `useEdits` below, so each request carries just the field that was edited.
  const look = useEdits(saved.look, overlay => save({ overlay }));
  const { shown, edit } = useEdits({ enabled: saved.enabled }, save);

  // Refuses at the limit before anything is sent. `markAdding` comes before the request, and so
  // before the new timer can turn up in the list. The timer starts with 300 seconds, which is 5
  // minutes, and a name from `viewerWords` because viewers will read it.
  async function add() {
    if (tellIfFull(timers, sanitizeTimerItems.most)) return;
    markAdding();
    await arrives(
      apiRequest('POST /api/timers', { body: { name: viewerWords.t('Starting soon'), durationSec: 300 } }),
    );
    // Fetches the list again, so the new card doesn't depend on a frame arriving.
    await ask();
  }

  return (
    <>
      <PageHead
        standing={timersStanding({ timers, enabled: shown.enabled })}
        toggle={{ name: t('Use timers'), isOn: shown.enabled, turn: enabled => edit({ enabled }) }}
        hint={t('Off hides every timer, and support from viewers adds no time.')}
      />
      <SectionCard
        title={t('Timers [countdown]')}
        hint={t(
          'Countdowns for your stream: until you start, for a break, or a subathon that viewers keep running.',
        )}
      >
        {timers.length === 0 ? (
          <p className="sd-hint">
            {t('No timers yet. Click Add timer, set its length and press Start when you need it.')}
          </p>
        ) : (
          <ul ref={list} className="sd-stack">
            {timers.map(timer => (
              <TimerCard
                key={timer.id}
                timer={timer}
                clockOffset={clockOffset}
                isOpen={isOpen(timer.id)}
                onToggle={() => toggle(timer.id)}
                reload={ask}
              />
            ))}
          </ul>
        )}
        <button type="button" className="ui-btn-secondary" onClick={add}>
          <Plus size={14} aria-hidden="true" />
          {t('Add timer')}
        </button>
      </SectionCard>
      <TimerLookEditor look={look.shown} edit={look.edit} />
      <SourceCard
        address="/?view=timer"
        hint={t(
          'Every timer set to show, stacked. For one timer on its own, use Copy {source} on that timer.',
          {
            source,
          },
        )}
      />
    </>
  );
}
