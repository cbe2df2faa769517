/*
 * Sorts the given chats by how well they can tell followers and shows up to two notices, each
 * naming the chats it concerns. With no chat in either group it renders nothing visible.
 */
import { audiencesOf } from '#shared/speechCatalog.ts';
import { Notice } from '../../../components/controls/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { chatLabel, hidesFollowers } from './audiences.ts';

/** For the chats in which followers are to be read: some can't tell them from others. */
export function FollowersNote({ chats }: { chats: readonly string[] }) {
  // Chats where some followers may go unread, hence the warning tone.
  const silent = chats.filter(hidesFollowers);
  // Chats that don't offer followers as an audience at all; everyone is read there, so a plain
  // notice is enough.
  const open = chats.filter(chat => !audiencesOf(chat).includes('followers'));
  return (
    <>
      {silent.length > 0 && (
        <Notice tone="warning">
          {t(
            "On {chats}, Sendaro knows only who followed while it was open, and doesn't read your other followers. Pick Everyone to hear them.",
            { chats: formatList(silent.map(chatLabel)) },
          )}
        </Notice>
      )}
      {open.length > 0 && (
        <Notice>
          {t("{chats} can't tell who follows, so everyone is read there.", {
            chats: formatList(open.map(chatLabel)),
          })}
        </Notice>
      )}
    </>
  );
}
