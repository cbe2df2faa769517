import type {
  AlsoRefused,
  ApplyResult,
  CategoryHit,
  FoundCategory,
  StreamInfoBlock,
  StreamInfoFields,
} from '#shared/contract/streamInfo.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, isList, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { categoryMatch } from '../../platforms/index.ts';
import { EDITABLE } from './fields.ts';

/** What stands above a stream. The category goes by its name: each platform has ids of its own. */
export interface StreamInfo {
  title: string;
  category: string;
  tags: string[];
}

/** One platform, with every account of it that is on. Refusals are errors that the streamer can read. */
export interface StreamInfoAdapter {
  /** Why it can't be edited right now; empty when it can. */
  available(): string;
  read(): Promise<Partial<StreamInfo>>;
  /** Answers what changed, or will with the next stream, and the further accounts that refused. */
  update(patch: Partial<StreamInfo>): Promise<{ updated: string[]; also: AlsoRefused[]; isForNext?: true }>;
  /** Best first. */
  searchCategories?(query: string): Promise<FoundCategory[]>;
}

/** As it came from a page, an action or the website. */
export interface ApplyRequest {
  title?: unknown;
  category?: unknown;
  /** An empty list takes all tags off; without a list they stay. */
  tags?: unknown;
  /** Ids of platforms. */
  targets?: unknown;
  /** By platform, in place of the shared ones. */
  overrides?: unknown;
}

interface Deps {
  /** The stream is called so, whichever platforms take it. */
  onTitle(title: string): void;
  adapters: Record<string, StreamInfoAdapter>;
  t: Translate;
}

const clean = (value: unknown) => toText(value).trim();

const titleOf = (platform: string, { title, overrides }: ApplyRequest) =>
  clean(own(own(overrides, platform), 'title')) || clean(title);

/** What this platform can take of the request. */
function patchFor(platform: string, fields: StreamInfoFields, request: ApplyRequest): Partial<StreamInfo> {
  const title = titleOf(platform, request);
  const category = clean(own(own(request.overrides, platform), 'category')) || clean(request.category);
  const { tags } = request;
  return {
    ...(fields.title && title && { title: cut(title, fields.titleMax) }),
    ...(fields.category && category && { category }),
    ...(fields.tags && isList(tags) && { tags: tags.map(clean).filter(Boolean) }),
  };
}

/** One title, category and set of tags for every platform that lets apps edit them. */
export function createStreamInfo({ adapters, onTitle, t }: Deps) {
  const known = new Map(Object.entries(adapters));

  function adapterOf(platform: string): StreamInfoAdapter {
    const adapter = known.get(platform);
    if (!adapter) throw new Error(t('stream info is not available for {platform}', { platform }));
    return adapter;
  }

  function unavailableReason(platform: string): string {
    if (!EDITABLE.has(platform)) return t('This platform has no way for an app to edit stream info.');
    try {
      return adapterOf(platform).available();
    } catch (error) {
      return messageOf(error);
    }
  }

  async function readOne(platform: string, fields: StreamInfoFields): Promise<StreamInfoBlock> {
    const reason = unavailableReason(platform);
    const block = { available: !reason, reason, fields, title: '', category: '', tags: [] };
    if (reason) return block;
    try {
      const { title, category, tags } = await adapterOf(platform).read();
      return { ...block, title: toText(title), category: toText(category), tags: itemsOf(tags).map(toText) };
    } catch (error) {
      return { ...block, readError: messageOf(error) };
    }
  }

  async function applyTo(platform: string, request: ApplyRequest): Promise<ApplyResult> {
    const fields = EDITABLE.get(platform);
    const error = unavailableReason(platform);
    if (!fields || error) return { ok: false, error };
    const patch = patchFor(platform, fields, request);
    const isCut = patch.title !== undefined && titleOf(platform, request).length > patch.title.length;
    if (Object.keys(patch).length === 0) {
      return { ok: true, updated: [], skipped: t('nothing this platform can take') };
    }
    try {
      const { also, ...done } = await adapterOf(platform).update(patch);
      return {
        ok: true,
        ...done,
        ...(also.length > 0 && { also }),
        ...(isCut && { cutTo: fields.titleMax }),
      };
    } catch (error) {
      return { ok: false, error: messageOf(error) };
    }
  }

  async function searchCategories(platform: string, query: string): Promise<FoundCategory[]> {
    if (!query.trim()) return [];
    return (await adapterOf(platform).searchCategories?.(query)) ?? [];
  }

  return {
    unavailableReason,

    /** Every platform that could be edited, also those that can't right now. Never fails. */
    async read(): Promise<Record<string, StreamInfoBlock>> {
      const blocks = [...EDITABLE].map(async ([id, fields]) => [id, await readOne(id, fields)] as const);
      return Object.fromEntries(await Promise.all(blocks));
    },

    /** Each platform answers for itself: one that refuses costs the others nothing. */
    async apply(request: ApplyRequest): Promise<Record<string, ApplyResult>> {
      if (clean(request.title)) onTitle(clean(request.title));
      const targets = new Set(itemsOf(request.targets).map(id => toText(id).toLowerCase()));
      const results = [...targets].map(async id => [id, await applyTo(id, request)] as const);
      return Object.fromEntries(await Promise.all(results));
    },

    /** "twitch, kick", a list, or "all": those that can be edited right now. */
    resolveTargets(wanted: unknown): string[] {
      const names = (isList(wanted) ? wanted : toText(wanted).split(/[\s,，、]+/))
        .map(name => clean(name).toLowerCase())
        .filter(Boolean);
      const everywhere = names.length === 0 || names.includes('all') || names.includes('any');
      return everywhere
        ? [...EDITABLE.keys()].filter(id => !unavailableReason(id))
        : names.filter(id => EDITABLE.has(id));
    },

    searchCategories,
    /** The closest one, to be shown. Only a confident match is ever set. */
    async matchCategory(platform: string, name: string) {
      const { best, confident } = categoryMatch.best(name, await searchCategories(platform, name));
      if (!best) return { match: null, confident: false };
      const { id, thumbnail, box_art_url } = best;
      const match: CategoryHit = { id, name: best.name, thumbnail: thumbnail || box_art_url || null };
      return { match, confident };
    },
  };
}
export type StreamInfoEditor = ReturnType<typeof createStreamInfo>;
