/*
 * Edits the basic fields of a post and picks its video and default thumbnail. It holds no state:
 * each control reads its value from the post and reports a change as a partial post through
 * onChange, which the parent has to merge and pass back down. StepProps is the shape the other
 * composer steps build on too.
 */
import type { ScheduledPost } from '#shared/contract/videoScheduler.ts';
import { Field, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { CONTENT_CATEGORIES, CONTENT_TYPES } from '../categories.ts';
import { TextField } from './PlatformOptions.tsx';
import { ThumbnailPicker } from './ThumbnailPicker.tsx';
import type { UploadControl } from './useUpload.ts';
import { VideoField } from './VideoField.tsx';

export interface StepProps {
  post: ScheduledPost;
  /**
   * Takes only the fields that changed; whatever is left out has to stay as it was.
   */
  onChange: (fields: Partial<ScheduledPost>) => void;
}

/**
 * The upload control comes from the parent and is spread into VideoField before url and onUrl, so
 * these two win over fields of the same name. Setting a URL also sets videoPath to null, so a post
 * doesn't keep a file path beside a newer link.
 */
export const ContentStep = ({ post, onChange, upload }: StepProps & { upload: UploadControl }) => (
  <div className="panel-columns">
    <SectionCard>
      <TextField
        label={t('Post title *')}
        value={post.title}
        placeholder={t('Enter post title…')}
        max={500}
        onChange={title => onChange({ title })}
      />
      <TextField
        label={t('Description')}
        value={post.description}
        placeholder={t("General description (used as default for platforms that don't have their own)…")}
        max={5000}
        rows={4}
        onChange={description => onChange({ description })}
      />
      <Field label={t('Content category')}>
        <SelectMenu
          value={post.contentCategory}
          options={CONTENT_CATEGORIES.map(({ value, label }) => ({ value, label: t(label) }))}
          onChange={contentCategory => onChange({ contentCategory })}
        />
      </Field>
      <Field label={t('Format')}>
        <SelectMenu
          value={post.contentType}
          options={CONTENT_TYPES.map(({ value, label }) => ({ value, label: t(label) }))}
          onChange={contentType => onChange({ contentType })}
        />
      </Field>
    </SectionCard>
    <SectionCard title={t('Video')}>
      <VideoField
        {...upload}
        url={post.videoUrl ?? ''}
        onUrl={videoUrl => onChange({ videoUrl, videoPath: null })}
      />
      <ThumbnailPicker
        label={t('Default thumbnail (used unless per-platform thumbnail is set)')}
        value={post.thumbnail}
        onChange={thumbnail => onChange({ thumbnail })}
      />
    </SectionCard>
  </div>
);
