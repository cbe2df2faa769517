import { Plus, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { searchLetters } from '#shared/searchLetters.ts';
import { t } from '../../i18n/index.ts';
import { useControlName } from './fieldLabel.tsx';
import { fullText } from './full.ts';
import type { TagResult } from './props.ts';
import { Suggestions, useSuggestions } from './suggestions.tsx';
import { TagArt } from './TagArt.tsx';
import { InfoTip } from './tips.tsx';
import { MOST_RESULTS, useSearch } from './useSearch.ts';

export function readTags(value: unknown): string[] {
  if (Array.isArray(value)) return value.filter(Boolean).map(String);
  return String(value ?? '')
    .split(/[,\n]/)
    .map(text => text.trim())
    .filter(Boolean);
}

/** Japanese and Chinese keyboards have their own. */
const COMMA = /[,，、]/;

const sameTag = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase();

/** "ADD" shouts: older translations wrote the button in capitals. */
const calm = (label: string) =>
  label.length > 1 && label === label.toUpperCase() && label !== label.toLowerCase()
    ? label[0] + label.slice(1).toLowerCase()
    : label;

/** Those that begin with the letters come first. */
function completions(suggestions: readonly string[], typed: string, tags: readonly string[]): TagResult[] {
  const wanted = searchLetters(typed);
  const begins = (tag: string) => Number(searchLetters(tag).startsWith(wanted));
  return suggestions
    .filter(one => searchLetters(one).includes(wanted) && !tags.some(tag => sameTag(tag, one)))
    .sort((a, b) => begins(b) - begins(a))
    .slice(0, MOST_RESULTS)
    .map(name => ({ name }));
}

interface TagListShared {
  label?: string;
  hint?: ReactNode;
  value: unknown;
  placeholder?: string;
  suggestions?: readonly string[];
  addLabel?: string;
  emptyText?: string;
  search?: (text: string) => Promise<readonly TagResult[]>;
  /** Shown under the box after a search that failed. */
  failMessage?: string;
  /** The first letters name too many. */
  searchFrom?: number;
  /** Enter takes the first result, and Escape empties the box. `noMatch` says what it takes where nothing was found. */
  picksResults?: boolean;
  noMatch?: (typed: string) => string;
  /** 0 sets no limit, here and in `maxLength`. */
  maxItems?: number;
  maxLength?: number;
  /** A comma parts what is typed, as it does in a text: names of artists and games may hold one. */
  isParted?: boolean;
  /** Tags of posts: shown with a "#", which nobody has to type, and ended by a comma too. */
  isHashtags?: boolean;
}
type TagListInputProps = TagListShared &
  (
    | { format?: 'array'; onChange: (value: string[]) => void }
    | { format: 'string'; onChange: (value: string) => void }
  );

/** A list of texts as chips, with a box to add to it. */
export function TagListInput(props: TagListInputProps) {
  const {
    label,
    hint,
    value,
    placeholder = t('Type a value, then Add'),
    suggestions = [],
    addLabel = t('Add'),
    emptyText = t('Nothing added yet.'),
    search,
    failMessage,
    searchFrom = 1,
    picksResults = false,
    noMatch,
    maxItems = 0,
    maxLength = 0,
    isHashtags = false,
    isParted = props.format === 'string',
  } = props;
  const [text, setText] = useState('');
  const [focused, setFocused] = useState(false);
  const [dismissed, setDismissed] = useState(false);
  const box = useRef<HTMLInputElement>(null);
  const { found, failed, isSearching, forget } = useSearch(search ? text : '', search, searchFrom);
  const name = useControlName(label);
  const tags = readTags(value);
  const full = maxItems > 0 && tags.length >= maxItems;
  const bare = (tag: string) => (isHashtags ? tag.trim().replace(/^#/, '') : tag).trim();
  const sign = isHashtags && '#';
  const typed = bare(text);
  // The streamer's own tags for posts are few: they need no letter.
  const completes = (typed || isHashtags) && !dismissed;
  const results = search ? found : completes ? completions(suggestions, typed, tags) : [];
  const list = useSuggestions({
    items: focused ? results : [],
    onPick: ({ name: tag }) => add(tag),
    first: picksResults ? 0 : -1,
    isSearching,
    onEnter: chosen => add(chosen?.name || text),
  });
  const isMissing =
    typed.length >= searchFrom && results.length === 0 && !isSearching && !failed && !dismissed;

  const report = (next: string[]) =>
    props.format === 'string' ? props.onChange(next.join(', ')) : props.onChange(next);

  function tagOf(raw: string) {
    const cut = maxLength > 0 ? bare(raw).slice(0, maxLength).trim() : bare(raw);
    return results.find(result => sameTag(result.name, cut))?.name ?? cut;
  }

  function add(raw: string) {
    const next = [...tags];
    for (const tag of (isParted ? raw.split(COMMA) : [raw]).map(tagOf)) {
      if (tag && !next.some(one => sameTag(one, tag))) next.push(tag);
    }
    if (!bare(raw) || full) return;
    forget();
    list.restart();
    setText('');
    setDismissed(true);
    if (next.length > tags.length) report(maxItems > 0 ? next.slice(0, maxItems) : next);
  }

  function closeList() {
    forget();
    setDismissed(true);
    list.restart();
  }

  function empty() {
    setText('');
    closeList();
  }

  function onKeyDown(event: KeyboardEvent) {
    if (picksResults && event.key === 'Escape' && text) {
      // Not for what the list stands in.
      event.stopPropagation();
      event.preventDefault();
      return empty();
    }
    const isEnd = event.key === 'Enter' || (isHashtags && COMMA.test(event.key));
    if (event.nativeEvent.isComposing || list.takesKey(event) || !isEnd) return;
    // It must not send a form around the list.
    event.preventDefault();
    list.enter();
  }

  const combobox = (search || suggestions.length > 0) && {
    ...list.box,
    role: 'combobox',
    'aria-expanded': list.isOpen,
  };

  return (
    <div className="sd-field">
      {label && (
        <span className="sd-with-tip">
          <span className="ui-label">{label}</span>
          <InfoTip text={hint} />
        </span>
      )}
      <div className="sd-tag-form">
        <input
          ref={box}
          {...name}
          {...combobox}
          type="text"
          className="ui-input"
          autoComplete="off"
          disabled={full}
          maxLength={maxLength || undefined}
          placeholder={full ? fullText(maxItems) : placeholder}
          value={text}
          onChange={event => {
            setText(event.target.value);
            setDismissed(false);
            list.restart();
          }}
          onFocus={() => {
            setFocused(true);
            setDismissed(false);
          }}
          onBlur={() => setFocused(false)}
          onKeyDown={onKeyDown}
        />
        <button type="button" className="ui-btn-secondary" disabled={full} onClick={() => add(text)}>
          <Plus size={14} aria-hidden="true" />
          {calm(addLabel)}
        </button>
        <Suggestions of={list} anchor={box} onClose={closeList} onEscape={picksResults ? empty : undefined}>
          {({ name: tag, art, note }) => (
            <>
              {search && <TagArt src={art} />}
              <span className="sd-option-text" translate="no">
                {sign}
                {tag}
              </span>
              {note && (
                <span className="sd-hint" translate="no">
                  {note}
                </span>
              )}
            </>
          )}
        </Suggestions>
      </div>
      {isSearching && <span className="sd-hint">{t('Searching…')}</span>}
      {isMissing && noMatch && (
        <span className="sd-hint" data-usage-ignore>
          {noMatch(text.trim())}
        </span>
      )}
      {failed && failMessage && <span className="sd-hint">{failMessage}</span>}
      {tags.length === 0 && emptyText && <span className="sd-hint">{emptyText}</span>}
      {tags.length > 0 && (
        // Names of viewers and words that nobody else shall read: no report holds them.
        <ul className="sd-tags" translate="no" data-usage-ignore>
          {tags.map((tag, index) => (
            // By position: after a removal the focus stands on the next one's button.
            <li key={index} className="sd-tag">
              <span>
                {sign}
                {tag}
              </span>
              <button
                type="button"
                title={t('Remove')}
                aria-label={t('Remove {name}', { name: tag })}
                onClick={() => report(tags.filter((_, at) => at !== index))}
              >
                <X size={12} aria-hidden="true" />
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
