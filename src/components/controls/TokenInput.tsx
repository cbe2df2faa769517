import { createContext, type KeyboardEvent, useContext, useLayoutEffect, useRef, useState } from 'react';
import { getPlatform } from '#shared/platforms/list.ts';
import { t } from '../../i18n/index.ts';
import { useControlName } from './fieldLabel.tsx';
import { PlatformIcon } from './PlatformIcon.tsx';
import { Suggestions, useSuggestions } from './suggestions.tsx';

const MOST = 14;

/** A word in braces that is filled in later, such as `{user}`. */
export interface Token {
  tok: string;
  /** In English; the list translates it. */
  desc: string;
  /** Where it has a value; without a list everywhere. */
  platforms?: readonly string[];
  /** Only its beginning, which the streamer completes: `{var.` */
  partial?: boolean;
}

/** The tokens of everything inside, where many boxes fill in the same. */
export const TokenContext = createContext<readonly Token[]>([]);

type Box = HTMLInputElement & HTMLTextAreaElement;

/** The token that is being typed: where its brace stands, and what has come of it. */
function tokenAt({ value, selectionStart }: Box) {
  const before = value.slice(0, selectionStart ?? 0);
  const [typed] = /\{[\w.]*$/.exec(before) ?? [];
  return typed === undefined
    ? null
    : { start: before.length - typed.length, query: typed.slice(1).toLowerCase() };
}

const Mark = ({ platform }: { platform: string }) =>
  getPlatform(platform) ? (
    <PlatformIcon platform={platform} size={14} />
  ) : (
    <span className="sd-token-all">{t('ALL')}</span>
  );

export interface TokenInputProps {
  value: string;
  onChange: (text: string) => void;
  /** In place of those that `TokenContext` hands down. */
  tokens?: readonly Token[];
  placeholder?: string;
  ariaLabel?: string;
  multiline?: boolean;
  rows?: number;
  disabled?: boolean;
  autoFocus?: boolean;
  maxLength?: number;
  className?: string;
}

/** A text with words that are filled in later: typing "{" offers them. */
export function TokenInput({
  value,
  onChange,
  tokens,
  placeholder,
  ariaLabel,
  multiline = false,
  rows = 2,
  disabled,
  autoFocus,
  maxLength,
  className = '',
}: TokenInputProps) {
  const box = useRef<Box>(null);
  const caret = useRef<number>(null);
  const [at, setAt] = useState<ReturnType<typeof tokenAt>>(null);
  const handedDown = useContext(TokenContext);
  const name = useControlName(ariaLabel);

  const list = useSuggestions({
    first: 0,
    items: at
      ? (tokens ?? handedDown).filter(({ tok }) => tok.toLowerCase().includes(at.query)).slice(0, MOST)
      : [],
    onPick({ tok, partial }) {
      if (!box.current || !at) return;
      const { selectionStart } = box.current;
      const insert = partial ? `{${tok}` : `{${tok}}`;
      caret.current = at.start + insert.length;
      setAt(null);
      onChange(value.slice(0, at.start) + insert + value.slice(selectionStart));
    },
  });

  // A text that is set from outside sends the caret to its end.
  useLayoutEffect(() => {
    if (caret.current === null) return;
    box.current?.setSelectionRange(caret.current, caret.current);
    caret.current = null;
  });

  function look() {
    const next = box.current && tokenAt(box.current);
    if (next?.start === at?.start && next?.query === at?.query) return;
    list.restart();
    setAt(next);
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing || list.takesKey(event)) return;
    if (!list.chosen || !['Enter', 'Tab'].includes(event.key)) return;
    event.preventDefault();
    list.onPick(list.chosen);
  }

  const shared = {
    ref: box,
    ...name,
    ...list.box,
    className: `ui-input ${className}`.trim(),
    autoComplete: 'off',
    autoFocus,
    disabled,
    maxLength,
    placeholder,
    value,
    onChange({ target }: { target: { value: string } }) {
      onChange(target.value);
      look();
    },
    // Also moves of the caret into a token and out of it.
    onSelect: look,
    onBlur: () => setAt(null),
    onKeyDown,
  };

  return (
    <>
      {multiline ? <textarea {...shared} rows={rows} translate="no" /> : <input {...shared} type="text" />}
      <Suggestions of={list} anchor={box} onClose={() => setAt(null)}>
        {({ tok, desc, platforms = ['any'], partial }) => (
          <>
            {platforms.map(platform => (
              <Mark key={platform} platform={platform} />
            ))}
            <code>{partial ? `{${tok}…}` : `{${tok}}`}</code>
            <span className="sd-option-hint">{t(desc)}</span>
          </>
        )}
      </Suggestions>
    </>
  );
}
