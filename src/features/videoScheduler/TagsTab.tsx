/*
 * Edits the saved tags of one platform at a time, which are later offered as suggestions in posts.
 * Typed tags live in `PlatformTags` until Save sends them; the parent then reloads the data and
 * passes the new `savedTags` down. That changes the key in `TagsTab`, and the editor starts afresh
 * from what was saved.
 */
import { useState } from 'react';
import type { SchedulerData, SchedulerPlatform } from '#shared/contract/videoScheduler.ts';
import { SectionCard, SegmentedControl } from '../../components/controls/index.ts';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { PLATFORM_LIST, PLATFORM_NAMES } from './platforms.tsx';
import { TagField } from './TagField.tsx';

/**
 * `onSave` has to reload the scheduler data and resolve when it is done, as the success message
 * waits for it.
 */
interface TagsTabProps {
  savedTags: SchedulerData['savedTags'];
  onSave: () => Promise<void>;
}

/** Made anew with its platform, and with what was saved: other edits are dropped. */
function PlatformTags({ platform, savedTags, onSave }: TagsTabProps & { platform: SchedulerPlatform }) {
  // `useState` reads the saved tags at mount only. Later changes of the prop arrive through the
  // key that `TagsTab` sets, so without that key the field would keep the tags of the platform
  // before.
  const [tags, setTags] = useState(savedTags[platform] ?? []);
  const [isSaving, setSaving] = useState(false);
  const name = PLATFORM_NAMES[platform];

  // Sends the whole list, not the differences. If the request fails, the reload is skipped and the
  // typed tags stay in the field for another try.
  async function save() {
    setSaving(true);
    try {
      await apiRequest('POST /api/video-scheduler/tags/:platform', { params: { platform }, body: { tags } });
      await onSave();
      toast(t('{platform} tags saved', { platform: name }), 'info');
    } catch (error) {
      toast.error(t("Couldn't save the tags: {error}", { error: (error as Error).message }));
    }
    // Reached after success and failure alike, because the catch above doesn't throw again;
    // otherwise the button would stay disabled.
    setSaving(false);
  }
  return (
    <>
      <p className="sd-hint">
        {t('Saved {platform} tags ({count}): these appear as suggestions when creating posts.', {
          platform: name,
          count: tags.length,
        })}
      </p>
      {tags.length === 0 && (
        <p className="sd-hint">{t('No saved tags yet. Type one below, click Add, then Save.')}</p>
      )}
      <TagField label={t('Tags')} tags={tags} maxTags={200} emptyText="" onChange={setTags} />
      <button type="button" className="ui-btn" disabled={isSaving} onClick={save}>
        {isSaving ? t('Saving…') : t('Save')}
      </button>
    </>
  );
}

/**
 * Keeps the selected platform, outside the part that is remounted, so a save doesn't jump back to
 * YouTube. The key joins platform and tags: `a` and `b` saved for YouTube give "youtube a", a line
 * break, then "b".
 */
export function TagsTab({ savedTags, onSave }: TagsTabProps) {
  const [platform, setPlatform] = useState<SchedulerPlatform>('youtube');
  return (
    <SectionCard title={t('Tags')}>
      <SegmentedControl
        ariaLabel={t('Platform')}
        value={platform}
        options={PLATFORM_LIST.map(({ id, name }) => ({ value: id, label: name }))}
        onChange={setPlatform}
      />
      <PlatformTags
        key={`${platform} ${savedTags[platform]?.join('\n')}`}
        platform={platform}
        savedTags={savedTags}
        onSave={onSave}
      />
    </SectionCard>
  );
}
