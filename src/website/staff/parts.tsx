import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { FailureLine, StatusPill, Switch } from '../../components/controls/index.ts';
import { ConfirmFormDialog } from '../../components/layers/index.ts';
import { plainText } from '../../features/help/markup/parse.ts';
import { languageName } from '../../features/help/messages/Translation.tsx';
import { listTimeLabel } from '../../features/help/messages/times.ts';
import { LoadingLine } from '../../features/help/views/cards.tsx';
import { t } from '../../i18n/index.ts';
import { type StaffTicketSummary, staffPost } from './records.ts';
import { useChange } from './useStaff.ts';

/** In place of what isn't there yet. */
export const Pending = ({ error }: { error: Error | null }) => (
  <div className="help-list">
    {error ? (
      <FailureLine>{t("Couldn't load this: {error}", { error: error.message })}</FailureLine>
    ) : (
      <LoadingLine />
    )}
  </div>
);

/**
 * Any status other than 'solved' and 'open' reads as "Waiting on them", so a new status would land
 * there without an error.
 */
export function TicketStatus({ status }: { status: string }) {
  // The const assertions keep the tones as exact words and not plain strings, so they can be
  // matched to the tones of StatusPill. 'attention' is turned into 'warning' below.
  const [tone, text] =
    status === 'solved'
      ? (['success', 'Solved'] as const)
      : status === 'open'
        ? (['attention', 'Needs an answer'] as const)
        : (['neutral', 'Waiting on them'] as const);
  return (
    <StatusPill tone={tone === 'attention' ? 'warning' : tone} dot={false}>
      {text}
    </StatusPill>
  );
}

/**
 * Gives one standing, the strongest first. Blocking also mutes, so a person with both flags shows
 * " · Blocked" and not " · Muted". Spam is named only when there's a reason to show. The separator
 * is part of the text because it follows the email directly, and an empty result adds nothing.
 */
function standingOf({ blocked, muted, spam, spamWhy }: StaffTicketSummary) {
  if (blocked) return ' · Blocked';
  if (muted) return ' · Muted';
  return spam && spamWhy ? ` · ${spamWhy}` : '';
}

/** A customer's question, as the team lists it. */
export function StaffTicketRow({ ticket, onOpen }: { ticket: StaffTicketSummary; onOpen: () => void }) {
  // A missing unread counts as 0. The data attributes below turn false into undefined, which makes
  // React leave them out, so a style can go by their mere presence.
  const { email, subject, unread = 0, status, last, topicLabel, updatedAt } = ticket;
  // Automatic is tested first, so a message with both auto and fromOwner reads "Automatic: " and
  // not "You: ". The customer's own messages get no prefix. In the same way, "Seen" and "Not seen
  // yet" are shown only for answers the team wrote itself.
  const who = last?.auto ? 'Automatic: ' : last?.fromOwner ? 'You: ' : '';
  return (
    <li translate="no">
      <button
        type="button"
        className="help-ticket"
        data-unread={unread > 0 || undefined}
        data-solved={status === 'solved' || undefined}
        onClick={onOpen}
      >
        <span>
          <span className="sd-hint">
            {email}
            {standingOf(ticket)}
          </span>
          <span className="help-ticket-head">
            <span className="help-subject">{subject}</span>
            {unread > 0 && <span className="nav-count">{unread}</span>}
          </span>
          {last && (
            <span className="help-ticket-head">
              <span className="sd-hint">
                {who}
                {plainText(last.body)}
              </span>
            </span>
          )}
          <span className="sd-line">
            <TicketStatus status={status} />
            <span className="sd-hint">
              {last?.fromOwner && !last.auto && (last.readAt ? 'Seen · ' : 'Not seen yet · ')}
              {topicLabel} · {listTimeLabel(updatedAt)}
            </span>
          </span>
        </span>
      </button>
    </li>
  );
}

interface PersonControlsProps {
  userId: number;
  /**
   * A missing flag counts as false, and gives the Mute or Block button.
   */
  person: { muted?: boolean; blocked?: boolean };
  onChanged: () => void;
}

/** Whether a customer's questions count, and whether they may write at all. */
export function PersonControls({ userId, person, onChanged }: PersonControlsProps) {
  const { muted, blocked } = person;
  // Its own change state, apart from the page's, so a failure here is told next to these buttons.
  const { isBusy, error, run } = useChange();
  const [isAsking, setAsking] = useState(false);

  async function change(fields: object) {
    // On failure the dialog stays open with the error in it, and the page isn't told to read
    // again.
    if (!(await run(() => staffPost('/person', { userId, ...fields })))) return;
    // Needed after a block, to close the dialog; for the changes that don't ask first it's false
    // already.
    setAsking(false);
    onChanged();
  }
  const button = (text: string, title: string | undefined, act: () => void) => (
    <button type="button" className="ui-btn-ghost ui-btn-sm" title={title} disabled={isBusy} onClick={act}>
      {text}
    </button>
  );
  // Only Block asks first; the other three act at once. It sends blocked and muted together, while
  // Unblock sends blocked alone, so muting has to be lifted with its own button. An error shows in
  // the dialog while that is open and beside the buttons otherwise, so it isn't told twice.
  return (
    <span className="sd-line" translate="no">
      {muted
        ? button('Unmute', 'Count their messages again', () => change({ muted: false }))
        : button('Mute', 'Their questions go to Muted and leave the count', () => change({ muted: true }))}
      {blocked
        ? button('Unblock', undefined, () => change({ blocked: false }))
        : button('Block', undefined, () => setAsking(true))}
      {error && !isAsking && <span className="sd-told">{error}</span>}
      <ConfirmFormDialog
        open={isAsking}
        danger
        busy={isBusy}
        error={error}
        title="Block them from writing?"
        body="They keep their account and their questions, but can't send you messages or files until you unblock them. They aren't told."
        confirmLabel="Block"
        busyLabel="Blocking…"
        onConfirm={() => change({ blocked: true, muted: true })}
        onClose={() => setAsking(false)}
      />
    </span>
  );
}

interface TranslationSwitchProps {
  lang: string;
  on: boolean;
  onChange: (on: boolean) => void;
}

/**
 * The parent keeps the choice and sends it with the message; nothing is translated here. The hint
 * changes with the switch, so it tells what will happen to the answer as things stand. With it
 * off, the language isn't named at all.
 */
export function TranslationSwitch({ lang, on, onChange }: TranslationSwitchProps) {
  const name = languageName(lang);
  const hint = on
    ? verbatim(
        `They write in ${name}. Write in English: your answer is translated to ${name} when it's sent.`,
      )
    : verbatim('Your answer goes out as you write it, not translated.');
  return (
    <span className="help-translate" title={hint} translate="no">
      <Switch checked={on} onChange={onChange} ariaLabel="Translate my answer" />
      {on ? (
        <span>
          In <b>{name}</b>
        </span>
      ) : (
        'As written'
      )}
    </span>
  );
}
