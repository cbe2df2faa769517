/*
 * Lists the saved polls to pick or remove, and adds the current draft to them. Neither component
 * keeps the list: both hand a full new one to onSaved and wait for it to come back as saved.
 * Drafts are compared after trimming, to mark the matching poll and to stop a second save of it.
 */
import { X } from 'lucide-react';
import { SAVED_POLLS_MAX, type SavedPoll } from '#shared/settings/polls.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { cleanDraft, isSamePoll } from './draft.ts';

interface SavedProps {
  saved: readonly SavedPoll[];
  draft: SavedPoll;
  onSaved: (polls: SavedPoll[]) => void;
}

/** Polls that come back with one click. */
export const SavedPolls = ({
  saved,
  draft,
  onSaved,
  onPick,
}: SavedProps & { onPick: (poll: SavedPoll) => void }) => (
  <div className="sd-field">
    <span className="ui-label">{t('Saved polls')}</span>
    <ul className="poll-saved" data-usage-ignore>
      {saved.map((poll, index) => (
        <li key={index} data-on={isSamePoll(poll, draft) || undefined}>
          <button
            type="button"
            dir="auto"
            title={[poll.question, ...poll.options].filter(Boolean).join(' · ')}
            aria-pressed={isSamePoll(poll, draft)}
            onClick={() => onPick(poll)}
          >
            {poll.question || poll.options.join(' / ')}
          </button>
          <button
            type="button"
            title={t('Remove saved poll')}
            aria-label={t('Remove saved poll')}
            onClick={() => onSaved(saved.toSpliced(index, 1))}
          >
            <X size={12} aria-hidden="true" />
          </button>
        </li>
      ))}
    </ul>
  </div>
);

export function SavePoll({
  saved,
  draft,
  onSaved,
  onFail,
}: SavedProps & { onFail: (error: string) => void }) {
  // Stored in this form, without blank options or outer spaces.
  const poll = cleanDraft(draft);
  // The order of options counts: 'Yes', 'No' and 'No', 'Yes' are two different polls.
  const isSaved = saved.some(one => isSamePoll(one, poll));

  // The first failure returns before anything is stored. A missing question is fine, as the list
  // then shows the options joined by slashes.
  function save() {
    onFail('');
    if (poll.options.length < 2) return onFail(t('Add at least 2 options.'));
    if (saved.length >= SAVED_POLLS_MAX) {
      return onFail(
        t('You can keep {count} saved polls. Remove one above to save this.', { count: SAVED_POLLS_MAX }),
      );
    }
    onSaved([...saved, poll]);
    toast(t('Poll saved. Click it above the question to fill it in next time.'), 'success');
  }

  return (
    <button type="button" className="ui-btn-secondary" disabled={isSaved} onClick={save}>
      {isSaved ? t('Saved') : t('Save poll')}
    </button>
  );
}
