import { useRef, useState } from 'react';
import { useControlName } from '../../components/controls/fieldLabel.tsx';
import type { TagResult } from '../../components/controls/index.ts';
import { Suggestions, useSuggestions } from '../../components/controls/suggestions.tsx';
import { useSearch } from '../../components/controls/useSearch.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { CategoryArt, categoryPicture } from './CategoryArt.tsx';

interface CategorySearchProps {
  value: string;
  /** Every typed text as well as a chosen category. */
  onChange: (name: string) => void;
  /** Whose list is searched. */
  platform?: string;
  ariaLabel?: string;
}

export function CategorySearch({ value, onChange, platform = 'twitch', ariaLabel }: CategorySearchProps) {
  const box = useRef<HTMLInputElement>(null);
  const name = useControlName(ariaLabel);
  const [typed, setTyped] = useState('');
  const [isOpen, setOpen] = useState(false);

  const { found } = useSearch(typed, async q => {
    const { categories } = await apiRequest('GET /api/stream-info/categories', { query: { q, platform } });
    return categories.map(category => ({ name: category.name, art: categoryPicture(category) }));
  });
  const list = useSuggestions<TagResult>({
    items: isOpen ? found : [],
    onPick(category) {
      setTyped('');
      onChange(category.name);
    },
    // Only what the platform lists can be a category: Enter takes the best match.
    first: 0,
  });

  return (
    <>
      <input
        ref={box}
        {...name}
        {...list.box}
        role="combobox"
        aria-expanded={list.isOpen}
        type="text"
        className="ui-input"
        autoComplete="off"
        maxLength={100}
        placeholder={t('Search categories (e.g. Just Chatting)')}
        value={value}
        onChange={({ target }) => {
          onChange(target.value);
          setTyped(target.value);
          setOpen(true);
          list.restart();
        }}
        onFocus={() => setOpen(true)}
        onBlur={() => setOpen(false)}
        onKeyDown={event => {
          if (event.nativeEvent.isComposing || list.takesKey(event)) return;
          if (event.key !== 'Enter' || !list.chosen) return;
          event.preventDefault();
          list.onPick(list.chosen);
        }}
      />
      <Suggestions of={list} anchor={box} onClose={() => setOpen(false)}>
        {({ name: category, art = '' }) => (
          <>
            <CategoryArt src={art} />
            <span className="sd-option-text" translate="no">
              {category}
            </span>
          </>
        )}
      </Suggestions>
    </>
  );
}
