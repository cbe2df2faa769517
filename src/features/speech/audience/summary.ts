import type { Settings } from '#shared/settings/index.ts';
import { audienceWord, effectiveAudience } from '#shared/speechCatalog.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { chatLabel, enabledChats } from './audiences.ts';
import { levelOf } from './cleanup.ts';

/** Who is read, where, and how much is cleaned, in one sentence. Null while nothing is read. */
export function summaryOf({ tts, nativeTts }: Pick<Settings, 'tts' | 'nativeTts'>): string | null {
  const enabled = enabledChats(tts);
  if (enabled.length === 0) return null;
  const { level, isExact } = levelOf(tts.twitch ?? {});
  const values = { level: isExact ? t(level.word) : t('your own') };
  // Of those who may be read there: YouTube can't tell who follows.
  const groups = Map.groupBy(enabled, chat => effectiveAudience(tts, chat));
  const { allowListMode } = nativeTts.users;
  if (allowListMode || groups.size === 1) {
    return t('Reading {who} on {chats}, with {level} cleanup.', {
      ...values,
      who: allowListMode ? t('only people on your list') : t(audienceWord([...groups.keys()][0]!)),
      chats: formatList(enabled.map(chatLabel)),
    });
  }
  const each = [...groups].map(([audience, chats]) =>
    t('{who} on {chats}', { who: t(audienceWord(audience)), chats: formatList(chats.map(chatLabel)) }),
  );
  return t('Reading {who}, with {level} cleanup.', { ...values, who: formatList(each) });
}
