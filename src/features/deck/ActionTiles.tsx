/*
 * Shows the streamer's actions as tiles with a test button and a link, and below them templates
 * that one click turns into actions. Both lists read the library through `useLibrary`, so what is
 * added in one belongs to the other. Adding changes the library in this window, while a test names
 * an action to the API by its id alone; that is why a test waits for `saved` first.
 */
import { useState } from 'react';
import type { Action } from '#shared/settings/actions.ts';
import { CopyButton, SectionCard, StatusPill, withName } from '../../components/controls/index.ts';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useLive } from '../../live/index.tsx';
import { PC_ORIGIN } from '../../services/address.ts';
import { apiRequest } from '../../services/api.ts';
import { openTab } from '../../services/pageEvents.ts';
import { suggestedActions, useLibrary } from '../actions/index.ts';
import { shortTitle, TEMPLATES, withoutTwitch } from './templates.ts';

/**
 * Goes along with each test as its `mock` event: a manual one, under a made-up user name.
 */
const BY_DECK = { kind: 'event', type: 'manual', user: 'DeckTest' };

function useTest() {
  const { saved } = useAppWindow();
  // An id and not a flag, so that only the tile under test has its button locked; null when no
  // test is marked as running.
  const [running, setRunning] = useState<string | null>(null);

  async function test({ id, name }: Action) {
    // Set before the first wait, so the button is locked during the save as well as during the
    // run.
    setRunning(id);
    try {
      // One that was added a moment ago isn't stored yet.
      if (await saved()) {
        await apiRequest('POST /api/actions/run/:id', { params: { id }, body: { mock: BY_DECK } });
        // Shown only after a request that didn't throw. When `saved` answers false, no toast comes
        // from here and the button is simply freed.
        toast(t('Ran "{name}".', { name }), 'info');
      }
    } catch (error) {
      toast.error(t('Could not run "{name}": {error}', { name, error: (error as Error).message }));
    }
    // Stands after the catch, so it is reached on success, on an error and when `saved` answers
    // false. Inside the try, an error would leave the button locked.
    setRunning(null);
  }
  return { running, test };
}

/** What the key "Run my action" can run. */
export function YourActions() {
  const { items } = useLibrary();
  const { running, test } = useTest();
  return (
    <SectionCard
      title={t('Your actions')}
      hintInline={t(
        'Put any action on a key: in the Stream Deck app, drag "Run my action" onto a key and pick the action. To edit an action, open:',
      )}
    >
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('triggers')}>
        {t('Actions → Library')}
      </button>
      {items.length === 0 && (
        <p className="sd-hint">
          <b>{t('No actions yet.')}</b>{' '}
          {t(
            'Scroll down to "Suggested actions" for one-click Stream-Deck-ready buttons, or build your own on the Actions → Library tab.',
          )}
        </p>
      )}
      {items.length > 0 && (
        <p className="sd-hint">
          {t(
            'A key on "automatic" follows the order of this list: add or move an action, and it may run another one. A key for which you picked an action keeps it.',
          )}
        </p>
      )}
      <ul className="deck-tiles" data-usage-ignore>
        {items.map(action => (
          <li key={action.id} className="sd-well">
            <b>{action.name || t('(unnamed)')}</b>
            {action.enabled === false && <StatusPill dot={false}>{t('Disabled')}</StatusPill>}
            <div className="sd-line">
              <button
                type="button"
                className="ui-btn-secondary ui-btn-sm"
                title={t('Fire this action now (as if from a Stream Deck button)')}
                aria-label={withName(t('Test'), action.name)}
                disabled={running === action.id}
                onClick={() => test(action)}
              >
                {t('Test')}
              </button>
              <CopyButton
                value={`${PC_ORIGIN}/api/actions/run/${encodeURIComponent(action.id)}`}
                label={t('Copy link')}
                name={action.name}
                title={t(
                  'For other button boxes (Loupedeck, Companion, Touch Portal): a link that runs this action',
                )}
                className="ui-btn-secondary ui-btn-sm"
              />
            </div>
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}

/** Actions that only a key runs, ready to be added. */
export function SuggestedActions() {
  const library = useLibrary();
  const hasTwitch = useLive('twitchAuth', ({ connected }) => connected);
  // Goes by the exact name, as nothing here links an action to its template. An action the
  // streamer made under the same name therefore locks Add too, and renaming the action lifts the
  // lock.
  const has = (name: string) => library.items.some(action => action.name === name);

  function add({ build, name }: (typeof TEMPLATES)[number]) {
    // Built at the click, not while drawing. The Twitch connection counts as it is at that moment;
    // connecting later doesn't change what was added here.
    const action = hasTwitch ? build() : withoutTwitch(build());
    // Takes the list as handed in at the time of the change, not the one last drawn, so another
    // change in between isn't lost. The new action goes to the end: keys on "automatic" follow the
    // order, and the actions before it keep their places.
    library.changeItems(now => [...now, action]);
    toast(t('Added "{name}" to Actions.', { name }), 'info');
  }
  return (
    <SectionCard
      title={t('Suggested actions')}
      hintInline={t(
        'More buttons you can make. Click Add to put one in your Actions list, then put it on a key with "Run my action". It only runs when you press the key, never from chat.',
      )}
    >
      <ul className="deck-tiles">
        {suggestedActions(TEMPLATES, library).map(template => (
          <li key={template.key} className="sd-well">
            <b>{shortTitle(t(template.title))}</b>
            <p className="sd-hint">{t(template.summary)}</p>
            {template.note && <p className="sd-hint deck-note">{t(template.note)}</p>}
            <button
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              disabled={has(template.name)}
              aria-label={t(has(template.name) ? '{name}: Added' : 'Add {name}', {
                name: shortTitle(t(template.title)),
              })}
              onClick={() => add(template)}
            >
              {has(template.name) ? t('Added') : t('Add')}
            </button>
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
