import { useState } from 'react';
import { SuggestInput, TagArt } from '../../components/controls/index.ts';
import { useSearch } from '../../components/controls/useSearch.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { categoryPicture } from './categoryPicture.ts';

interface CategorySearchProps {
  value: string;
  /** Every typed text as well as a chosen category. */
  onChange: (name: string) => void;
  /** Whose list is searched. */
  platform?: string;
  ariaLabel?: string;
  placeholder?: string;
}

export function CategorySearch({
  value,
  onChange,
  platform = 'twitch',
  ariaLabel,
  placeholder,
}: CategorySearchProps) {
  const [typed, setTyped] = useState('');
  const { found, isSearching } = useSearch(typed, async q => {
    const { categories } = await apiRequest('GET /api/stream-info/categories', { query: { q, platform } });
    // "Minecraft" is meant, where "Minecraft Dungeons" is listed first.
    const isNamed = ({ name }: { name: string }) => Number(name.toLowerCase() === q.toLowerCase());
    return categories
      .toSorted((a, b) => isNamed(b) - isNamed(a))
      .map(category => ({ name: category.name, art: categoryPicture(category) }));
  });

  return (
    <SuggestInput
      value={value}
      onType={text => {
        setTyped(text);
        onChange(text);
      }}
      items={found}
      isSearching={isSearching}
      // Only what the platform lists can be a category: Enter takes the best match.
      first={0}
      onPick={({ name }) => {
        setTyped('');
        onChange(name);
      }}
      ariaLabel={ariaLabel}
      maxLength={100}
      placeholder={placeholder ?? t('Search categories (e.g. Just Chatting)')}
    >
      {({ name, art }) => (
        <>
          <TagArt src={art} />
          <span className="sd-option-text" translate="no">
            {name}
          </span>
        </>
      )}
    </SuggestInput>
  );
}
