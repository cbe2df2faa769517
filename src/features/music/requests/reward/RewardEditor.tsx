/*
 * Edits a copy of the loaded reward and sends the differences to Twitch. The prompt is edited as a
 * template, whose placeholders stand for the block-lists, and a preview shows it expanded. After a
 * successful save the parent gets the draft and hands it back as loaded, which leaves nothing
 * changed and disables the button.
 */
import { useState } from 'react';
import { expandRewardPrompt, REWARD_PROMPT_MAX } from '#shared/music/rewardPrompt.ts';
import { type Told, ToldLine } from '../../../../components/controls/index.ts';
import {
  changedReward,
  RefusalNotice,
  RewardBasics,
  type RewardDraft,
} from '../../../../components/rewards/index.ts';
import { t, viewerWords } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useMusic } from '../../useMusic.ts';
import { PictureNote } from './PictureNote.tsx';
import { useRewardRequest } from './useRewardRequest.ts';

/**
 * Limits the template as typed; the expanded text is counted against REWARD_PROMPT_MAX in the
 * preview.
 */
const TEMPLATE_MAX = 500;
/**
 * The values serve twice: they fill the names in the hint, and the preview appears when the prompt
 * contains one of them, spelled exactly so.
 */
const LISTS = { genres: '{BlockedGenres}', artists: '{BlockedArtists}', words: '{BlockedTitleKeywords}' };

interface RewardEditorProps {
  loaded: RewardDraft;
  onSaved: (draft: RewardDraft) => void;
}

/** Changes what viewers see of the reward. Only what differs from Twitch is sent. */
export function RewardEditor({ loaded, onSaved }: RewardEditorProps) {
  const { music } = useMusic();
  // Takes loaded only on mount; a later value changes what the draft is compared with, not the
  // draft.
  const [draft, setDraft] = useState(loaded);
  const [told, setTold] = useState<Told | null>(null);
  const { isBusy, error, run } = useRewardRequest();
  const changes = changedReward(loaded, draft);
  const hasChanged = Object.keys(changes).length > 0;
  const shown = expandRewardPrompt(draft.prompt, music, viewerWords);

  // Every edit, Reset included, drops the "Updated" line, which would no longer fit the draft.
  function edit(next: RewardDraft) {
    setTold(null);
    setDraft(next);
  }
  async function save() {
    const isDone = await run(() => apiRequest('POST /api/music/redeem-reward/update', { body: changes }));
    if (!isDone) return;
    // Hands over the draft of the render in which Save was clicked, the one whose changes were
    // sent. After a refusal neither this nor the success line is reached, so the changes can be
    // sent again.
    onSaved(draft);
    setTold({ ok: true, text: t('Updated on Twitch.') });
  }

  return (
    <div className="sd-stack">
      <RewardBasics
        draft={draft}
        onChange={edit}
        promptMax={TEMPLATE_MAX}
        promptHint={t(
          'Viewers see this when they redeem. {genres}, {artists} and {words} stand for your block-list, and follow it.',
          LISTS,
        )}
      />
      {Object.values(LISTS).some(name => draft.prompt.includes(name)) && (
        <p className="sd-hint" dir="auto">
          {t('Preview:')} {shown} ({shown.length}/{REWARD_PROMPT_MAX})
        </p>
      )}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isBusy || !hasChanged || !draft.title.trim()}
          aria-busy={isBusy || undefined}
          onClick={save}
        >
          {isBusy ? t('Saving…') : t('Save to Twitch')}
        </button>
        {hasChanged && (
          <button type="button" className="ui-btn-ghost" disabled={isBusy} onClick={() => edit(loaded)}>
            {t('Reset')}
          </button>
        )}
        <PictureNote />
        <ToldLine told={told} />
      </div>
      {error && <RefusalNotice error={error} />}
    </div>
  );
}
