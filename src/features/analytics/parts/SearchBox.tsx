/*
 * Draws a search field whose text the caller holds: typing and the clear button both go out
 * through onChange, and the field changes once the new value comes back in.
 */
import './parts.css';
import { Search, X } from 'lucide-react';
import { IconButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';

interface SearchBoxProps {
  label: string;
  placeholder: string;
  value: string;
  /**
   * Gets the whole text, not the change. Clearing sends an empty string, which also takes the
   * clear button away.
   */
  onChange: (text: string) => void;
}

export const SearchBox = ({ label, placeholder, value, onChange }: SearchBoxProps) => (
  <span className="stats-search">
    <Search size={15} aria-hidden="true" />
    <input
      className="ui-input"
      type="text"
      aria-label={label}
      placeholder={placeholder}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
    {value && <IconButton small icon={X} title={t('Clear search')} onClick={() => onChange('')} />}
  </span>
);
