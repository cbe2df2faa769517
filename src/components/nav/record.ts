import type { ComponentType } from 'react';
import type { ChosenProfiles } from '../../live/profileEdits.ts';
import type { View } from '../../services/pageAddress.ts';
import type { IconKey } from './icons.ts';
import type { EntryKey } from './sections.ts';
import type { Tutorial } from './tutorials.ts';

type Address = `/?${string}`;

/** The live preview beside a page that shapes an overlay. */
export interface Preview {
  /** Or as wide as there is room. */
  width: number | 'fit';
  /** Of what can be seen of it, where a phone would cut it off. */
  height?: number;
  /** The overlay's address in OBS, without the server. */
  link: Address;
  /** The profile that the link may name, and its parameter. */
  profile?: [list: keyof ChosenProfiles, parameter: string];
  /** Shown in place of the overlay as it is: another address, or a part of this window. */
  shows?: Address | 'chat' | 'speech';
  /** The same with everything at once that otherwise takes turns. */
  whole?: Address;
}

interface Named {
  key: string;
  icon: IconKey;
  label: string;
  /** A shorter name for the narrow rail. */
  railLabel?: string;
  /** More words that find it. */
  keywords?: string;
}

/** One page of the main window. */
export interface Tab extends Named {
  /** Tabs of the same function share their page: it stays, and is told which of them is open. */
  load: () => Promise<{ default: ComponentType<{ tab: string }> }>;
  /** Without one the page takes the whole width. */
  preview?: Preview;
  /** Its sign in the search where that isn't the one of its entry. */
  searchIcon?: IconKey;
  /** Headings and labels on the page, word for word, to which the search leads. */
  sections?: readonly string[];
  settings?: readonly string[];
  /** What streamers look for, by the heading or label under which they find it. */
  alsoCalled?: Readonly<Record<string, string>>;
  /** Shows how it's done, on the service's website. Without one it is that of the entry. */
  tutorial?: Tutorial;
}

/** A few pages that belong together, in their order; the first is where the entry leads. */
interface Tabs extends Named {
  tabs: readonly [Tab, ...Tab[]];
}
/** Does something and leaves the page as it is. */
interface Doing extends Named {
  action(): void;
  /** Opens something outside the window. */
  external?: true;
}

/** What a feature says of an entry of the page list, in its `pages.ts`. */
export type PageRecord = (Tab | Tabs | Doing) & {
  key: EntryKey;
  tutorial?: Tutorial;
  /** False in a build that has no use for it. */
  isOffered?: boolean;
};

export const linkTo = ({ names: [name] }: View): Address => `/?view=${name}`;

/** An overlay that shows examples in the preview, or tests that go nowhere else. */
export const withSamples = (view: View) =>
  ({ link: linkTo(view), shows: `${linkTo(view)}&preview=1` }) as const;
