import type { ApplyResult } from '#shared/contract/streamInfo.ts';
import { plainError } from '#shared/plainError/index.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { Told } from '../../components/controls/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { comma, msg, t } from '../../i18n/index.ts';
import { TITLE_PLATFORMS } from './standing.ts';

export interface Result extends Told {
  /** The platform, or one of the streamer's further channels there. */
  name: string;
}

/** Twitch calls a category by its id. */
const FIELDS: Partial<Record<string, string>> = {
  title: msg('title'),
  category: msg('category'),
  game_id: msg('category'),
  tags: msg('tags'),
};

const whyOf = (error: string, platform: string) => plainError(error, { platform }) ?? error;

function textOf(result: ApplyResult, platform: string) {
  if (!result.ok) return whyOf(result.error, platform) || t('update failed');
  const list = result.updated.map(name => t(FIELDS[name] ?? name)).join(comma());
  if (!list) return t('nothing to change');
  const { isForNext, cutTo } = result;
  return [
    isForNext ? t('kept for your next stream') : t('updated {list}', { list }),
    ...(cutTo ? [t('title cut to {count} characters', { count: cutTo })] : []),
  ].join(comma());
}

/** A line for each platform and channel, refusals first, and all of it in one sentence. */
export function readResults(results: Record<string, ApplyResult>) {
  const lines = TITLE_PLATFORMS.flatMap((id): Result[] => {
    const result = results[id];
    if (!result) return [];
    const platform = platformLabel(id);
    // The streamer's further channels there: one that refused is not done because the first one is.
    const others = (result.ok && result.also) || [];
    return [
      { name: platform, ok: result.ok, text: textOf(result, platform) },
      ...others.map(({ name, error }) => ({
        name: `${name} (${platform})`,
        ok: false,
        text: whyOf(error, platform),
      })),
    ];
  });
  const failed = lines.filter(({ ok }) => !ok);
  const done = lines.filter(({ ok }) => ok);
  const summary: Told =
    failed.length > 0
      ? {
          ok: false,
          text: failed.map(({ name, text }) => t('{name}: {problem}', { name, problem: text })).join(' · '),
        }
      : { ok: true, text: t('Applied to {names}.', { names: formatList(done.map(({ name }) => name)) }) };
  return { lines: [...failed, ...done], summary };
}
