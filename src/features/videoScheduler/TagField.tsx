import { TagListInput } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';

interface TagFieldProps {
  label?: string;
  tags: readonly string[];
  savedTags?: readonly string[];
  onChange: (tags: string[]) => void;
  placeholder?: string;
  maxTags?: number;
  emptyText?: string;
}

/** Several may have been pasted at once. */
const split = (tags: readonly string[]) =>
  tags.flatMap(tag => tag.split(',')).map(tag => tag.trim().replace(/^#/, '').trim());

/** Tags of a post, kept without their "#". */
export const TagField = ({
  label,
  tags,
  savedTags,
  onChange,
  placeholder = t('Add tag…'),
  maxTags = 50,
  emptyText,
}: TagFieldProps) => (
  <TagListInput
    isHashtags
    emptyText={emptyText}
    label={label}
    value={tags}
    suggestions={savedTags}
    placeholder={placeholder}
    maxItems={maxTags}
    maxLength={100}
    onChange={next => onChange([...new Set(split(next))].filter(Boolean).slice(0, maxTags))}
  />
);
