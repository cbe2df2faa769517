import { Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { chatLabel, hidesFollowers } from './audiences.ts';
import { listOf } from './summary.ts';

/** For the chats in which followers are read: some stay nearly silent then. */
export function FollowersNote({ chats }: { chats: readonly string[] }) {
  const silent = chats.filter(hidesFollowers);
  if (silent.length === 0) return null;
  return (
    <Notice tone="warning">
      {t(
        "{chats} can't tell who follows, so only subscribers and mods are read there. Pick Everyone to hear the rest.",
        { chats: listOf(silent.map(chatLabel)) },
      )}
    </Notice>
  );
}
