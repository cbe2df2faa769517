import { X } from 'lucide-react';
import { useState } from 'react';
import { IconButton, Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';
import { keep, recall } from '../../../services/stored.ts';
import { GiftAlertDock } from '../../alerts/index.ts';

const NOTE = 'sendaro.note.chatSoundsMoved';

/** For those who look for the sounds where they once were. */
function ChatSoundsMovedNote() {
  const [isOpen, setOpen] = useState(() => recall(NOTE) !== '1');
  if (!isOpen) return null;
  function close() {
    keep(NOTE, '1');
    setOpen(false);
  }
  return (
    <Notice stack action={<IconButton small icon={X} title={t('Close')} onClick={close} />}>
      <span>{t('Chat sounds are now in the Sounds tab of Chat Overlay, and play for this window too.')}</span>
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('sounds')}>
        {t('Open Chat Overlay sounds')}
      </button>
    </Notice>
  );
}

/** The cards for gifts, subs and tips, of the chat windows and of a window of their own. */
export function GiftAlertCards() {
  const { updateSetting } = useAppWindow();
  return (
    <GiftAlertDock
      cfg={useSetting('giftAlertOverlay')}
      onChange={section => updateSetting('giftAlertOverlay', section)}
    />
  );
}

export default function AlertsTab() {
  return (
    <>
      <ChatSoundsMovedNote />
      <GiftAlertCards />
    </>
  );
}
