/*
 * Puts together the settings page for goals: their standing and main switch, the cards, the shared
 * look, help on automation and the links for the stream. `useGoals` supplies the data, and until
 * it answers the window's own settings stand in, though the list with its add button waits. The
 * switch and the look are edited through two `useEdits`, whose `shown` values feed the standing,
 * the cards and the look editor in place of the stored ones. Both are saved by the same request,
 * after which the goals are asked for again.
 */
import './goalsPage.css';
import { Plus } from 'lucide-react';
import type { AppClosed } from '#shared/contract/goals.ts';
import type { Body } from '#shared/contract/index.ts';
import { sanitizeGoalItems } from '#shared/settings/goals.ts';
import {
  CollapsibleCard,
  SectionCard,
  tellIfFull,
  useOpenCards,
} from '../../../components/controls/index.ts';
import { SourceCard } from '../../../components/look/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { useConnected } from '../../../live/useConnected.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { apiRequest } from '../../../services/api.ts';
import { arrives, useEdits } from '../page/useEdits.ts';
import { firstType, usualTitle } from './choices.ts';
import { GoalCard } from './GoalCard.tsx';
import { GoalsLookEditor } from './GoalsLookEditor.tsx';
import { goalsStanding } from './standing.ts';
import { type Goals, useGoals } from './useGoals.ts';

/** Filled in when the action runs. */
const TOKENS = '{goalTitle} {goalCurrent} {goalTarget} {goalPercent}';

/**
 * Lists the cards and makes new goals. The parent lays the edited look and switch over the stored
 * goals before passing them in, so the cards match the controls elsewhere on the page.
 */
function GoalList({ goals, reload }: { goals: Goals; reload: () => Promise<void> }) {
  const { items, enabled, overlay, appClosed } = goals;
  const { list, isOpen, toggle, markAdding } = useOpenCards(items);
  const connected = useConnected();

  // Makes a goal that something connected can feed. With only YouTube connected, follows would
  // wait in vain, so the type is `subs` and the title "Member goal".
  async function add() {
    // Returns before anything is marked or sent. The limit is read from the sanitizer of the
    // stored list, so the page has no number of its own to keep in step.
    if (tellIfFull(items, sanitizeGoalItems.most)) return;
    // Has to come before the reload below, which can bring the new goal into `items`.
    markAdding();
    const type = firstType(connected);
    // Only these three fields are sent; the id and all the others are left to the server.
    const body = { title: usualTitle(type, connected), type, target: 10 };
    await arrives(apiRequest('POST /api/goals', { body }));
    // The reply to the request is not read, so the list is asked for again to get the new goal
    // with its id.
    await reload();
  }

  return (
    <>
      {items.length === 0 ? (
        <p className="sd-hint">
          {t(
            'A goal is a bar your viewers watch fill up, like 100 followers. Click Add goal to make your first one.',
          )}
        </p>
      ) : (
        <ul ref={list} className="sd-stack">
          {items.map(goal => (
            <GoalCard
              key={goal.id}
              goal={goal}
              look={overlay}
              isTracking={enabled}
              closed={appClosed}
              isOpen={isOpen(goal.id)}
              onToggle={() => toggle(goal.id)}
              reload={reload}
            />
          ))}
        </ul>
      )}
      <button type="button" className="ui-btn-secondary" onClick={add}>
        <Plus size={14} aria-hidden="true" />
        {t('Add goal')}
      </button>
    </>
  );
}

/** The address of all goals, as far as there is an app that serves it. */
function Sources({ closed }: { closed?: AppClosed }) {
  // Three cases: without an app there is no link, only a note that it comes later; with `closed`
  // set otherwise, the link comes with a note on where it works; with `closed` undefined, the link
  // stands alone.
  const { source, Source, name: app } = useStreamAppWords();
  if (closed?.noApp)
    return (
      <SectionCard title={Source}>
        <p className="sd-hint">{t('Your {source} link appears here once you have the app.', { source })}</p>
      </SectionCard>
    );
  // The view name must match the one in view.ts. Since the address has no `goal` parameter,
  // GoalsOverlay does not narrow the list to one goal.
  return (
    <SourceCard
      address="/?view=goals"
      hint={t('Every goal set to show, stacked. For one goal on its own, use Copy {source} on that goal.', {
        source,
      })}
    >
      {closed && (
        <p className="sd-hint">
          {t(
            'Paste these links into {app} on the computer that has the Sendaro app. They only show while the app is open there.',
            { app },
          )}
        </p>
      )}
    </SourceCard>
  );
}

/** Counters that viewers watch fill up. */
export default function GoalsPage() {
  const { value, ask } = useGoals();
  // Until the app has answered, what the window knows of them.
  const known: Goals = useSetting('goals');
  // `appClosed` comes with the server's answer, so until then the notes that depend on it stay
  // away.
  const saved = value ?? known;
  const { appClosed } = saved;
  // Asks again after a failure as well as a success, so the page returns to what is really stored.
  // `finally` still passes the error on to the caller.
  const save = (body: Body<'POST /api/goals/config'>) =>
    apiRequest('POST /api/goals/config', { body }).finally(ask);
  // Wrapped in `{ overlay }` because the request also takes `enabled`. The switch below is already
  // an object of that shape, so it hands `save` over directly.
  const look = useEdits(saved.overlay, overlay => save({ overlay }));
  const { shown, edit } = useEdits({ enabled: saved.enabled }, save);

  // Words for the long sentence under Automate. The braces in `tokens` arrive as part of a value,
  // not as placeholders of the sentence itself.
  const automate = {
    progress: t('Goal: Progress'),
    completed: t('Goal: Completed'),
    adjust: t('Goal: Adjust progress'),
    tokens: TOKENS,
  };
  return (
    <>
      <PageHead
        standing={goalsStanding({ ...saved, enabled: shown.enabled }, useConnected())}
        toggle={{ name: t('Track goals'), isOn: shown.enabled, turn: enabled => edit({ enabled }) }}
        hint={t('Off pauses every goal and hides the overlay.')}
      />
      <SectionCard
        title={t('Goals')}
        hint={t(
          "Progress goals fed by every connected platform: subs count Twitch subs, YouTube members and Kick subs together; donations count tips and Super Chats. Test events from the Test mode menu don't count. To try a goal, press +1 on it.",
        )}
      >
        {appClosed && saved.items.length > 0 && (
          <p className="sd-hint">{t('Change the count in the Sendaro app.')}</p>
        )}
        {value && <GoalList goals={{ ...saved, enabled: shown.enabled, overlay: look.shown }} reload={ask} />}
      </SectionCard>
      <GoalsLookEditor look={look.shown} edit={look.edit} />
      <CollapsibleCard
        id="goalsAutomate"
        title={t('Automate')}
        hint={t('The Actions module has Goal triggers and steps.')}
      >
        <p className="sd-hint">
          {t(
            'Trigger an action on {progress} or {completed} (thank chat, play a scene, fire TTS), or move a custom goal from any trigger with the {adjust} step, like a death counter that a channel-point redeem bumps. Words in braces are filled in for you: {tokens}.',
            automate,
          )}
        </p>
      </CollapsibleCard>
      <Sources closed={appClosed} />
    </>
  );
}
