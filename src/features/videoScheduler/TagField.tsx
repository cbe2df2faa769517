/*
 * Wraps the tag input so that its owner receives a tidy list on every change: pasted text is
 * split, "#" removed, and empty or repeated tags dropped before the limit applies. For example,
 * "#fyp #gaming, fyp" becomes `fyp` and `gaming`. Repeats are compared exactly, so `Fyp` and `fyp`
 * both stay.
 */
import { cut } from '#shared/settings/rules.ts';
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

/**
 * The limit for one tag. The text is trimmed again after cutting, in case the cut left a space at
 * its end.
 */
const LONGEST = 100;

/** Several may have been pasted at once, as "#fyp, #gaming" or "#fyp #gaming". */
const split = (tags: readonly string[]) =>
  tags
    .flatMap(tag => tag.split(/[,，、]|\s(?=#)/))
    .map(tag => cut(tag.trim().replace(/^#/, '').trim(), LONGEST).trim());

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
    onChange={next => onChange([...new Set(split(next))].filter(Boolean).slice(0, maxTags))}
  />
);
