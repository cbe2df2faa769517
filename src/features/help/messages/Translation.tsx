/*
 * Tells a reader that a message was translated and lets them unfold the text in its own language.
 * TranslationNote holds the wording and the button, OriginalText the folded text; neither keeps
 * state, so the caller must give both the same open flag.
 */
import { Languages } from 'lucide-react';
import { verbatim } from '#shared/msg.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { LightMarkup } from '../markup/LightMarkup.tsx';
import type { HelpMessage } from './types.ts';

// Only the team reads translated messages, and it reads English.

const names = new Intl.DisplayNames(['en'], { type: 'language', fallback: 'code' });

/**
 * A well-formed code without a known name comes back as itself, through the fallback option. A
 * malformed one makes Intl throw a RangeError, which would otherwise break the rendering.
 */
export function languageName(code: string): string {
  try {
    return names.of(code) ?? code;
  } catch {
    return code;
  }
}

interface TranslationNoteProps {
  lang: string;
  /** The team wrote it itself. */
  own: boolean;
  open: boolean;
  onToggle: () => void;
}

export function TranslationNote({ lang, own, open, onToggle }: TranslationNoteProps) {
  const name = languageName(lang);
  const [shown, hint, toggle] = own
    ? [
        verbatim(`sent in ${name}`),
        verbatim(`You wrote it in English; they got it in ${name}.`),
        verbatim(open ? 'Hide what they saw' : 'Show what they saw'),
      ]
    : [
        verbatim(`from ${name}`),
        verbatim(`Translated to English from ${name}.`),
        verbatim(open ? 'Hide original' : 'Show original'),
      ];
  return (
    <span title={hint} translate="no">
      <Languages size={12} aria-hidden="true" /> {shown} ·{' '}
      <button type="button" className="sd-link" aria-expanded={open} onClick={onToggle}>
        {toggle}
      </button>
    </span>
  );
}

/**
 * The lang attribute lets browsers and screen readers treat the text as its own language; a null
 * is turned into undefined, which leaves the attribute out.
 */
export const OriginalText = ({ message, open }: { message: HelpMessage; open: boolean }) => (
  <Collapse show={open} className="help-original" lang={message.lang ?? undefined}>
    <LightMarkup text={message.body} />
  </Collapse>
);
