/*
 * Shows where the streamer stands in setting up the Stream Deck buttons, with the one or two
 * actions that lead on from there. The status comes from the parent and, with a local flag for
 * "the install was asked for", goes through deckSetupStep to give one step. That step picks the
 * title, the text and the buttons, so the three can't disagree. Installing posts to the app and
 * then calls onReload, and the next status from the parent moves the card on. The card keeps no
 * copy of the status itself.
 */
import { type ReactNode, useState } from 'react';
import type { DeckStatus } from '#shared/contract/deck.ts';
import { msg } from '#shared/msg.ts';
import { toast } from '../../components/layers/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { t } from '../../i18n/index.ts';
import { ApiError, apiRequest, isUnreached } from '../../services/api.ts';
import { deckSetupStep, type SetupStep } from './setupStep.ts';

const DOWNLOADS = 'https://www.elgato.com/downloads';
/**
 * These two stand in when a request fails without a reason from the app. They are plain msg()
 * texts, and reasonOf puts them through t() when the error is shown.
 */
const NOT_OPENED = msg("Stream Deck didn't open. Open the Stream Deck app, then try again.");
const NOT_CONNECTED = msg("Stream Deck isn't connected. Open the Stream Deck app, then try again.");

/**
 * A title for each step, and a text for those that have one. The Record type makes a new SetupStep
 * fail to compile until it has words here. The texts are translated at render, not when the module
 * loads.
 */
const WORDS: Record<SetupStep, readonly [title: string, text?: string]> = {
  loading: [msg('Looking for Stream Deck...')],
  web: [
    msg('Set up Stream Deck from the app on your PC'),
    msg(
      'Open Sendaro on the computer your Stream Deck is plugged into, go to Stream Deck and press Add to Stream Deck. Your actions below work from either place.',
    ),
  ],
  noApp: [
    msg('Get the Stream Deck app first'),
    msg(
      "Sendaro's buttons run inside Elgato's free Stream Deck app. Install it, plug in your Stream Deck, then come back here.",
    ),
  ],
  missing: [
    msg('Update Sendaro to get the Stream Deck buttons'),
    msg("This copy of Sendaro doesn't have the Stream Deck plugin. Update the app and try again."),
  ],
  add: [
    msg('Put Sendaro on your Stream Deck'),
    msg("Ready-made buttons that light up when you're live, muted or on a scene. No links to copy."),
  ],
  waiting: [
    msg('Click Install in the Stream Deck window'),
    msg(
      "The Stream Deck app asks before it adds anything. Didn't see it? Open the Stream Deck app and press Add to Stream Deck again.",
    ),
  ],
  open: [
    msg('Open the Stream Deck app to finish'),
    msg(
      'Sendaro is added. It switches on once the Stream Deck app is open with your Stream Deck plugged in.',
    ),
  ],
  ready: [
    msg('Your Stream Deck is ready'),
    msg(
      "Every key shows what's happening right now. To set your own, drag keys from the Sendaro list in the Stream Deck app.",
    ),
  ],
  update: [
    msg('New Sendaro buttons are ready'),
    msg('Update to get the latest keys. Your pages stay as they are.'),
  ],
};

/** The app's own reason, where it gave one. */
const reasonOf = (error: unknown, otherwise: string) =>
  error instanceof ApiError && !isUnreached(error) ? error.message : t(otherwise);

/**
 * Names the devices once they are ready, and otherwise falls back on the step's own title. Devices
 * without a name are dropped before counting: one named and one unnamed give "{name} is ready",
 * two named give "{names} are ready", and none named gives the general title.
 */
function titleOf(step: SetupStep, status: DeckStatus | 'web' | null) {
  const devices = status && status !== 'web' ? status.devices : [];
  const names = devices.map(({ name }) => name).filter(Boolean);
  if (step !== 'ready' || names.length === 0) return t(WORDS[step][0]);
  return names.length > 1
    ? t('{names} are ready', { names: formatList(names) })
    : t('{name} is ready', { name: names[0] });
}

interface SetupCardProps {
  /**
   * 'web' means the page is open away from the app, and null that no status has come yet.
   */
  status: DeckStatus | 'web' | null;
  onReload: () => void;
}

/** The way from an unopened box to lit keys, one step at a time. */
export function SetupCard({ status, onReload }: SetupCardProps) {
  const [isBusy, setBusy] = useState(false);
  // True from an accepted install request until a status says installed. The status alone can't
  // tell "add" from "waiting", so this has to be remembered here.
  const [isWaiting, setWaiting] = useState(false);
  const step = deckSetupStep(status, isWaiting);
  // Clears the flag during render, which React follows with a new render at once; the isWaiting
  // check keeps that from going round forever. The step worked out above still holds, as
  // deckSetupStep looks at installed before isWaiting. If the flag stayed set, a plugin removed
  // later would bring back "waiting" in place of "add".
  if (isWaiting && status && status !== 'web' && status.installed) setWaiting(false);

  async function install() {
    setBusy(true);
    try {
      await apiRequest('POST /api/deck/install');
      // Reached only when the request succeeded. A failed one leaves the flag as it was, so a
      // second try that fails while waiting stays on "waiting".
      setWaiting(true);
    } catch (error) {
      toast.error(reasonOf(error, NOT_OPENED));
    }
    // The catch above takes a failed request, so both of these lines run after success and failure
    // alike: the buttons come back, and the parent is told to ask for the status again.
    setBusy(false);
    onReload();
  }
  async function show() {
    try {
      await apiRequest('POST /api/deck/show');
      toast(t('Your Stream Deck is on the Sendaro page.'), 'info');
    } catch (error) {
      toast.error(reasonOf(error, NOT_CONNECTED));
    }
  }

  // Shares isBusy among the buttons made here, so a second install can't be pressed while the
  // first is still under way.
  const button = (label: string, onClick: () => void, look = 'ui-btn') => (
    <button type="button" className={look} disabled={isBusy} onClick={onClick}>
      {label}
    </button>
  );
  // Steps with no entry (loading, web, missing) show no button row, as there is nothing to press
  // in them. "add", "waiting" and "update" all run the same install.
  const buttons: Partial<Record<SetupStep, ReactNode>> = {
    noApp: (
      <>
        <a className="ui-btn" href={DOWNLOADS} target="_blank" rel="noopener noreferrer">
          {t('Get Stream Deck')}
        </a>
        {button(t('Check again'), onReload, 'ui-btn-secondary')}
      </>
    ),
    add: button(t('Add to Stream Deck'), install),
    waiting: button(t('Add to Stream Deck'), install, 'ui-btn-secondary'),
    open: button(t('Check again'), onReload, 'ui-btn-secondary'),
    ready: button(t('Show Sendaro buttons'), show),
    update: button(t('Update'), install),
  };
  const text = WORDS[step][1];
  // The live region holds the title and text alone, so a screen reader announces a change of step
  // without reading the buttons as part of it.
  return (
    <section className="ui-card deck-setup" data-deck-step={step}>
      <div role="status">
        <h2 className="ui-section-title">{titleOf(step, status)}</h2>
        {text && <p className="sd-hint">{t(text)}</p>}
      </div>
      {buttons[step] && <div className="sd-line">{buttons[step]}</div>}
    </section>
  );
}
