/*
 * Edits one reward, or drafts a new one, and saves it to Twitch. A new reward is sent whole, an
 * existing one only with the fields that differ from the draft it started with. A refusal is shown
 * below the form and the draft is kept.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import type { TwitchReward } from '#shared/contract/twitch.ts';
import {
  changedReward,
  draftOf,
  NEW_REWARD,
  RefusalNotice,
  RewardForm,
} from '../../components/rewards/index.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';

interface RewardEditorProps {
  /** Without it a new one is made. */
  reward?: TwitchReward;
  onCancel: () => void;
  onSaved: () => void;
}

export function RewardEditor({ reward, onCancel, onSaved }: RewardEditorProps) {
  // Taken once, when the editor mounts. A refresh of the reward during editing does not move the
  // base that changes are measured from.
  const [before] = useState(() => (reward ? draftOf(reward) : NEW_REWARD));
  const [draft, setDraft] = useState(before);
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState<Error | null>(null);

  const changes = changedReward(before, draft);

  async function save() {
    setSaving(true);
    setError(null);
    try {
      // An existing reward without changes sends no request, yet still counts as saved and reaches
      // onSaved.
      if (!reward) await apiRequest('POST /api/twitch/rewards', { body: draft });
      else if (Object.keys(changes).length > 0)
        await apiRequest('PATCH /api/twitch/rewards/:id', { params: { id: reward.id }, body: changes });
      onSaved();
    } catch (failure) {
      // The draft is untouched, so the user can correct it and save again.
      setError(failure as Error);
      setSaving(false);
    }
  }

  return (
    <div className="reward-editor">
      <RewardForm draft={draft} onChange={setDraft} withStatus={Boolean(reward)} />
      {error && <RefusalNotice error={error} />}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn"
          disabled={isSaving || !draft.title.trim()}
          aria-busy={isSaving || undefined}
          onClick={save}
        >
          {!reward && <Plus size={14} aria-hidden="true" />}
          {reward ? t('Save changes') : t('Create on Twitch')}
        </button>
        <button type="button" className="ui-btn-ghost" disabled={isSaving} onClick={onCancel}>
          {t('Cancel')}
        </button>
      </div>
    </div>
  );
}
