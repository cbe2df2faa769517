import { t } from '../../../i18n/index.ts';

/** A text and what is selected in it. */
export interface Selected {
  text: string;
  start: number;
  end: number;
}
export type Format = 'bold' | 'slanted' | 'link' | 'bullets' | 'numbers';

export const MAX_MESSAGE_CHARS = 4000;
const MARK = /^\s*(?:[-•]|\d{1,3}[.)])\s*/;

/** Puts something in place of the selection, and selects a part of it. */
const replace = ({ text, start, end }: Selected, next: string, from = 0, to = next.length): Selected => ({
  text: text.slice(0, start) + next + text.slice(end),
  start: start + from,
  end: start + to,
});

function wrap(selected: Selected, mark: string, otherwise: string) {
  const words = selected.text.slice(selected.start, selected.end) || otherwise;
  return replace(selected, mark + words + mark, mark.length, mark.length + words.length);
}

function asList({ text, start, end }: Selected, markOf: (index: number) => string) {
  const from = text.lastIndexOf('\n', start - 1) + 1;
  const lines = text
    .slice(from, end)
    .split('\n')
    .map((line, index) => markOf(index) + line.replace(MARK, ''))
    .join('\n');
  return replace({ text, start: from, end }, lines, lines.length);
}

const FORMATS: Record<Format, (selected: Selected) => Selected> = {
  bold: selected => wrap(selected, '**', t('bold words')),
  slanted: selected => wrap(selected, '*', t('slanted words')),
  link(selected) {
    const words = selected.text.slice(selected.start, selected.end) || t('these words');
    const address = 'https://';
    const from = words.length + 3;
    return replace(selected, `[${words}](${address})`, from, from + address.length);
  },
  bullets: selected => asList(selected, () => '- '),
  numbers: selected => asList(selected, index => `${index + 1}. `),
};

/** Null where the message would become too long. */
export function applyFormatting(selected: Selected, format: Format): Selected | null {
  const next = FORMATS[format](selected);
  return next.text.length > MAX_MESSAGE_CHARS && next.text.length > selected.text.length ? null : next;
}
