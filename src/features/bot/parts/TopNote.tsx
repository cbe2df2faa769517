/*
 * Explains why a page has no effect and offers the one step that helps. A bot that is off comes
 * first, as choosing a chat would not help until it is on.
 */
import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { useChats } from '../general/useChats.ts';
import { useBot } from '../useBot.ts';

/** Above pages whose settings do nothing at the moment. */
export function TopNote({ goesOn }: { /** What of the page runs all the same. */ goesOn?: string | false }) {
  const { bot, patch } = useBot();
  const { isChecking, answering } = useChats();
  // Without goesOn the note says that nothing on the page runs; with it, only the commands are
  // said to be silent and goesOn is added.
  if (!bot.enabled) {
    return (
      <Notice
        tone="warning"
        action={
          <NoticeButton isMain onClick={() => patch({ enabled: true })}>
            {t('Turn on bot')}
          </NoticeButton>
        }
      >
        {goesOn
          ? `${t("The bot is off, so its commands don't answer.")} ${goesOn}`
          : t('The bot is off, so nothing on this page runs. Your settings are kept.')}
      </Notice>
    );
  }
  // While chats are still being checked an empty list proves nothing, so no warning shows yet.
  if (isChecking || answering.length > 0) return null;
  return (
    <Notice
      tone="warning"
      action={<NoticeButton onClick={() => openTab('sendaroBotGeneral')}>{t('Choose a chat')}</NoticeButton>}
    >
      {t("The bot can't answer in any chat yet.")}
    </Notice>
  );
}
