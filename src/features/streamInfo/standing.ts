import type { StreamInfoBlock, StreamInfoFields } from '#shared/contract/streamInfo.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { own, type Switches, toText } from '#shared/settings/rules.ts';

/** By platform, how the server reads them. */
export type Blocks = Partial<Record<string, StreamInfoBlock>>;

/** All that let an app set the title, in the order of every list of the page. */
export const TITLE_PLATFORMS = platformIds({ kind: 'streaming', can: 'canSetTitle' });

const TITLE_ONLY: StreamInfoFields = { title: true, category: false, tags: false, titleMax: 140 };
export const fieldsOf = (blocks: Blocks | null, id: string) => blocks?.[id]?.fields ?? TITLE_ONLY;

/** Which platforms an edit reaches. Before the server has answered, that is Twitch alone. */
export function standingOf(blocks: Blocks | null, applyTo: Switches, signedIn: Switches) {
  if (!blocks) return { shown: [], blocked: [], signedOut: [], targets: ['twitch' as PlatformId] };
  const isUsable = (id: string) => blocks[id]?.available !== false;
  const signedOut = TITLE_PLATFORMS.filter(id => !isUsable(id) && !signedIn[id]);
  const shown = TITLE_PLATFORMS.filter(id => !signedOut.includes(id));
  return {
    /** Those that can be switched on. */
    shown,
    /** Of them, those that can't be edited right now. */
    blocked: shown.filter(id => !isUsable(id)),
    signedOut,
    targets: shown.filter(id => isUsable(id) && applyTo[id]),
  };
}

export interface Info {
  title: string;
  category: string;
  /** Undefined while nobody knows them: an empty list would take them off. */
  tags: string[] | undefined;
}

/** What the streamer has set for single platforms. */
interface Own {
  custom: Switches;
  ownCategory: Partial<Record<string, string>>;
}

/** A platform's own title and category. */
export interface OwnInfo {
  title: string;
  category: string;
}

/**
 * A platform's own title is the one that it shows now; its own category is the one that the streamer picked for it. With
 * a category alone it goes on with the shared title.
 */
export function ownIn(blocks: Blocks, id: string, { custom, ownCategory }: Own): OwnInfo {
  const { title = '' } = blocks[id] ?? {};
  const category = toText(own(ownCategory, id));
  return { title: category && title === infoIn(blocks, custom).title ? '' : title, category };
}

/**
 * What the platforms show now, each part from the first that has it: YouTube has no category and no tags to tell. One
 * with a title of its own says nothing of the shared one, unless nobody else can.
 */
export function infoIn(blocks: Blocks, custom: Switches = {}): Info {
  const readable = TITLE_PLATFORMS.toSorted((a, b) => Number(custom[a] ?? false) - Number(custom[b] ?? false))
    .flatMap(id => blocks[id] ?? [])
    .filter(({ available, readError }) => available && !readError);
  return {
    title: readable.find(({ title }) => title)?.title ?? '',
    category: readable.find(({ category }) => category)?.category ?? '',
    tags: readable.find(({ tags }) => tags.length > 0)?.tags,
  };
}
