/*
 * Draws the fields that each platform adds to a post. PLATFORM_OPTIONS maps a platform id to its
 * component, and the platforms step looks the component up there and hands it the post, that
 * platform's options and a change callback. The components keep no state; they send back only the
 * option that changed. TextField is the text input they share, and the content step uses it as
 * well.
 */
import type {
  PostPlatformOptions,
  ScheduledPost,
  SchedulerPlatform,
} from '#shared/contract/videoScheduler.ts';
import { Field, SegmentedControl, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { YOUTUBE_CATEGORIES } from '../categories.ts';
import { TagField } from '../TagField.tsx';
import { ThumbnailPicker } from './ThumbnailPicker.tsx';

export interface OptionsProps {
  /**
   * Read only for fallbacks such as the general title, description and thumbnail; changes here go
   * to the platform's own options.
   */
  post: ScheduledPost;
  options: PostPlatformOptions;
  /**
   * Undefined where nothing is saved for this platform; passed on to TagField as it is.
   */
  savedTags: readonly string[] | undefined;
  /**
   * Gets only the changed options, so the caller must merge them into the ones already set.
   */
  onChange: (fields: Partial<PostPlatformOptions>) => void;
}

interface TextFieldProps {
  label: string;
  /**
   * Undefined means never set. It is shown as an empty field.
   */
  value: string | undefined;
  placeholder: string;
  /**
   * Serves both as the input's maxLength and as the right side of the counter.
   */
  max: number;
  /**
   * Given, the field is a textarea of that many rows; left out, it is a single-line input.
   */
  rows?: number;
  /** What counts where the field is empty. */
  inherited?: string;
  isCounted?: boolean;
  onChange: (text: string) => void;
}

/**
 * The default of '' for value keeps the input controlled from the first render. With undefined,
 * React would treat it as uncontrolled and warn once a value arrived.
 */
export function TextField({
  label,
  value = '',
  placeholder,
  max,
  rows,
  inherited = '',
  isCounted = false,
  onChange,
}: TextFieldProps) {
  // Both the textarea and the input take these same props, so the length limit and the change
  // handling can't differ between them.
  const shared = {
    className: 'ui-input',
    value,
    placeholder,
    maxLength: max,
    // The event is typed by the one thing read from it, which lets the same handler fit both kinds
    // of element.
    onChange: ({ target }: { target: { value: string } }) => onChange(target.value),
  };
  // An empty field counts the inherited text. With a post title of 140 characters and no YouTube
  // title this reads "140/100": maxLength limits typing in this field but not what is inherited,
  // and the general title may have up to 500.
  const count = `${(value || inherited).length}/${max}`;
  return (
    <Field label={label} hintInline={isCounted && count}>
      {rows ? <textarea rows={rows} {...shared} /> : <input type="text" {...shared} />}
    </Field>
  );
}

/**
 * The general title and description appear as placeholders while the platform has none of its own,
 * and are not copied into the options. Emptying the field stores '' and brings the placeholder
 * back. Only the title has a counter, and it counts the inherited title.
 */
const Youtube = ({ post, options, savedTags, onChange }: OptionsProps) => (
  <>
    <TextField
      label={t('Title (overrides global)')}
      value={options.title}
      placeholder={post.title || t('YouTube title…')}
      inherited={post.title}
      max={100}
      isCounted
      onChange={title => onChange({ title })}
    />
    <TextField
      label={t('Description')}
      value={options.description}
      placeholder={post.description || t('YouTube description…')}
      max={5000}
      rows={3}
      onChange={description => onChange({ description })}
    />
    <TagField
      label={t('Tags')}
      tags={options.tags ?? []}
      savedTags={savedTags}
      placeholder={t('Add YouTube tag…')}
      onChange={tags => onChange({ tags })}
    />
    <Field label={t('Visibility')}>
      <SelectMenu
        value={options.visibility}
        options={[
          { value: 'public', label: t('Public') },
          { value: 'unlisted', label: t('Unlisted') },
          { value: 'private', label: t('Private') },
        ]}
        onChange={visibility => onChange({ visibility })}
      />
    </Field>
    <Field label={t('Category')}>
      <SelectMenu
        value={options.categoryId}
        options={YOUTUBE_CATEGORIES.map(({ value, label }) => ({ value, label: t(label) }))}
        onChange={categoryId => onChange({ categoryId })}
      />
    </Field>
    <ThumbnailPicker
      label={t('Thumbnail (YouTube supports custom thumbnails)')}
      value={options.thumbnail}
      inherited={post.thumbnail}
      onChange={thumbnail => onChange({ thumbnail })}
    />
  </>
);

/**
 * The caption inherits nothing, so an empty one counts as 0/2200 even if the post has a
 * description. The cover does fall back to the post's thumbnail for display.
 */
const Instagram = ({ post, options, savedTags, onChange }: OptionsProps) => (
  <>
    <TextField
      label={t('Caption')}
      value={options.caption}
      placeholder={t('Instagram caption (max 2200 chars)…')}
      max={2200}
      rows={4}
      isCounted
      onChange={caption => onChange({ caption })}
    />
    <TagField
      label={t('Hashtags')}
      tags={options.tags ?? []}
      savedTags={savedTags}
      placeholder={t('Add hashtag…')}
      maxTags={30}
      onChange={tags => onChange({ tags })}
    />
    <Field label={t('Format')}>
      <SegmentedControl
        value={options.mediaType}
        options={[
          { value: 'reel', label: t('Reel') },
          { value: 'post', label: t('Post') },
          { value: 'story', label: t('Story') },
        ]}
        onChange={mediaType => onChange({ mediaType })}
      />
    </Field>
    <ThumbnailPicker
      label={t('Cover image (Instagram cover frame)')}
      value={options.thumbnail}
      inherited={post.thumbnail}
      onChange={thumbnail => onChange({ thumbnail })}
    />
  </>
);

/**
 * Doesn't take the post at all, since no field here falls back to it. The caption is limited to
 * 2200 characters but shows no counter.
 */
const Tiktok = ({ options, savedTags, onChange }: OptionsProps) => (
  <>
    <TextField
      label={t('Caption')}
      value={options.caption}
      placeholder={t('TikTok caption…')}
      max={2200}
      rows={3}
      onChange={caption => onChange({ caption })}
    />
    <TagField
      label={t('Hashtags')}
      tags={options.tags ?? []}
      savedTags={savedTags}
      placeholder={t('#fyp, #gaming…')}
      maxTags={30}
      onChange={tags => onChange({ tags })}
    />
    <Field label={t('Privacy')}>
      <SelectMenu
        value={options.privacy}
        options={[
          { value: 'public', label: t('Public') },
          { value: 'friends', label: t('Friends only') },
          { value: 'private', label: t('Private') },
        ]}
        onChange={privacy => onChange({ privacy })}
      />
    </Field>
  </>
);

/**
 * Registered below under the id "twitter", which is the key the options are stored by. An empty
 * text counts as 0/280, and hashtags are capped at 5, against 30 for Instagram and TikTok.
 */
const X = ({ options, savedTags, onChange }: OptionsProps) => (
  <>
    <TextField
      label={t('Tweet text')}
      value={options.tweet}
      placeholder={t('Tweet text (max 280 chars)…')}
      max={280}
      rows={3}
      isCounted
      onChange={tweet => onChange({ tweet })}
    />
    <TagField
      label={t('Hashtags')}
      tags={options.tags ?? []}
      savedTags={savedTags}
      placeholder={t('#gaming…')}
      maxTags={5}
      onChange={tags => onChange({ tags })}
    />
  </>
);

/** What each platform can be told beside the post itself. */
export const PLATFORM_OPTIONS: Record<SchedulerPlatform, (props: OptionsProps) => React.JSX.Element> = {
  youtube: Youtube,
  instagram: Instagram,
  tiktok: Tiktok,
  twitter: X,
};
