import type { ChatStyleId } from '#shared/chatStyleIds.ts';
import { msg } from '#shared/msg.ts';

type NamePart = 'dot' | 'name' | 'platform';

/** How a row of a style is put together. Everything that can be seen stands in the style's own sheet. */
export interface RowDesign {
  /** The sender's picture: its size in parts of the text's, and what a grouped row has in its place. */
  avatar?: { size: number; whenGrouped: 'gap' | 'nothing' };
  name: {
    /** Over the text's box, in it, or in the text's first line. */
    at: 'above' | 'inside' | 'inline';
    parts: readonly NamePart[];
  };
  /** Colours of which each viewer keeps one. */
  tones?: readonly string[];
  /** The sheet says how a row leaves; others shrink and fade. */
  hasExit?: true;
}

export interface ChatStyle {
  id: ChatStyleId;
  /** Translated when it is shown. */
  name: string;
  /** Of highlighted words; null leaves the streamer's own. */
  keywordColor: string | null;
  isNew?: true;
  /** The first style has none: the streamer shapes it. */
  row?: RowDesign;
}

/** Between the picture and the text, in parts of the text's size. */
export const AVATAR_GAP = 0.6;

/** Rows of one viewer stand closer than the streamer's own looks allow: their frames belong together. */
export const MOST_GROUPED = 4;

const DOT_NAME = ['dot', 'name'] as const;
const NAME_PLATFORM = ['name', 'platform'] as const;

/** Every look of the chat, in the order of the gallery. */
export const CHAT_STYLES = [
  { id: 'default', name: msg('Default'), keywordColor: null },
  {
    id: 'petal',
    name: msg('Petal'),
    keywordColor: '#e0457f',
    row: { avatar: { size: 2.5, whenGrouped: 'gap' }, name: { at: 'above', parts: DOT_NAME } },
  },
  {
    id: 'broadcast',
    name: msg('Broadcast [style]'),
    keywordColor: '#ffd400',
    row: { hasExit: true, name: { at: 'above', parts: NAME_PLATFORM } },
  },
  {
    id: 'clean',
    name: msg('Clean'),
    keywordColor: '#ffd34d',
    row: {
      name: { at: 'inline', parts: DOT_NAME },
      tones: ['#ff7ab6', '#7ad7ff', '#a7ff7a', '#ffb35c', '#c9a2ff', '#ff6b6b', '#5cffd6', '#ffe066'],
    },
  },
  {
    id: 'terminal',
    name: msg('Terminal'),
    keywordColor: '#fff36b',
    isNew: true,
    row: { hasExit: true, name: { at: 'inline', parts: NAME_PLATFORM } },
  },
  {
    id: 'neon',
    name: msg('Neon'),
    keywordColor: '#ffffff',
    isNew: true,
    row: { hasExit: true, name: { at: 'above', parts: ['name'] } },
  },
  {
    id: 'comic',
    name: msg('Comic'),
    keywordColor: '#e6007e',
    isNew: true,
    row: { hasExit: true, avatar: { size: 2.4, whenGrouped: 'gap' }, name: { at: 'above', parts: DOT_NAME } },
  },
  {
    id: 'frost',
    name: msg('Frost'),
    keywordColor: '#ffe27a',
    isNew: true,
    row: { avatar: { size: 2.2, whenGrouped: 'nothing' }, name: { at: 'inside', parts: DOT_NAME } },
  },
  {
    id: 'sticky',
    name: msg('Sticky notes'),
    keywordColor: '#d6336c',
    isNew: true,
    row: {
      hasExit: true,
      name: { at: 'inside', parts: DOT_NAME },
      tones: ['#fff59d', '#ffcfe3', '#c9f5c4', '#c3e6ff', '#ffd8a8', '#e2d4ff'],
    },
  },
  {
    id: 'retro',
    name: msg('Retro'),
    keywordColor: '#c00000',
    isNew: true,
    row: { hasExit: true, name: { at: 'inside', parts: ['dot', 'name', 'platform'] } },
  },
  {
    id: 'aurora',
    name: msg('Aurora'),
    keywordColor: '#ffd36e',
    isNew: true,
    row: { name: { at: 'inside', parts: NAME_PLATFORM } },
  },
  {
    id: 'receipt',
    name: msg('Receipt'),
    keywordColor: '#d1192b',
    isNew: true,
    row: { hasExit: true, name: { at: 'inside', parts: NAME_PLATFORM } },
  },
  {
    id: 'captions',
    name: msg('Captions'),
    keywordColor: '#5ef2ff',
    isNew: true,
    row: { name: { at: 'inline', parts: DOT_NAME } },
  },
  {
    id: 'quest',
    name: msg('Quest'),
    keywordColor: '#ffd166',
    isNew: true,
    row: { hasExit: true, name: { at: 'above', parts: DOT_NAME } },
  },
] as const satisfies readonly ChatStyle[];

/** The streamer's choice. A name that no style has stands for the default. */
export const chatStyleOf = ({ chatStyle }: { chatStyle: string }): ChatStyle =>
  CHAT_STYLES.find(({ id }) => id === chatStyle) ?? CHAT_STYLES[0];
