import type { ApplyResult } from '#shared/contract/streamInfo.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { Told } from '../../components/controls/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { msg, t } from '../../i18n/index.ts';
import { TITLE_PLATFORMS } from './standing.ts';

export interface Result extends Told {
  id: PlatformId;
}

/** Twitch calls a category by its id. */
const FIELDS: Partial<Record<string, string>> = {
  title: msg('title'),
  category: msg('category'),
  game_id: msg('category'),
  tags: msg('tags'),
};

function textOf(result: ApplyResult) {
  if (!result.ok) return result.error || t('update failed');
  const list = result.updated.map(name => t(FIELDS[name] ?? name)).join(', ');
  return list ? t('updated {list}', { list }) : t('nothing to change');
}

/** A line for each platform, refusals first, and all of it in one sentence. */
export function readResults(results: Record<string, ApplyResult>) {
  const lines = TITLE_PLATFORMS.flatMap((id): Result[] => {
    const result = results[id];
    return result ? [{ id, ok: result.ok, text: textOf(result) }] : [];
  });
  const failed = lines.filter(({ ok }) => !ok);
  const done = lines.filter(({ ok }) => ok);
  const summary: Told =
    failed.length > 0
      ? { ok: false, text: failed.map(({ id, text }) => `${platformLabel(id)}: ${text}`).join(' · ') }
      : {
          ok: true,
          text: t('Applied to {names}.', { names: formatList(done.map(({ id }) => platformLabel(id))) }),
        };
  return { lines: [...failed, ...done], summary };
}
