/*
 * Lays out the data cards in two columns, or gives the whole page to one saved chat log. The
 * chosen stream is the page's own state: `ChatLogs` sets it, and the viewer's back button clears
 * it. In remote mode the cards for backup, guest chat, share codes and importing commands are left
 * out.
 */
import './data.css';
import { useState } from 'react';
import type { SavedChatLog } from '#shared/contract/chatLog.ts';
import { CollapsibleCard } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { isRemoteMode } from '../../services/address.ts';
import { BackupCard } from './BackupCard.tsx';
import { ChatLogs } from './ChatLogs.tsx';
import { ChatLogViewer } from './ChatLogViewer.tsx';
import { GuestChatCard } from './GuestChatCard.tsx';
import { ImportCommandsCard } from './ImportCommandsCard.tsx';
import { ShareCodesCard } from './ShareCodesCard.tsx';

/**
 * Holds no state of its own: the switch shows the live setting and writes straight back to it.
 * `useSetting` is called inside the object literal, which is fine for a hook because it runs on
 * every render.
 */
function ReportsCard() {
  const { updateSetting } = useAppWindow();
  return (
    <CollapsibleCard
      id="dataReports"
      title={t('Usage and error reports')}
      toggle={{
        name: t('Share usage and error reports'),
        isOn: useSetting('shareUsageReports'),
        turn: on => updateSetting('shareUsageReports', on),
      }}
      hintInline={t(
        'Which features and settings you use, what kinds of sources your OBS has, and errors you hit, so we can fix problems faster. Never your chat, screen, keys, typing or the names of your scenes.',
      )}
    />
  );
}

/** What the streamer keeps, moves and shares. Most of it only the PC can do: the service's website shows the rest. */
export default function DataPage() {
  const [stream, setStream] = useState<SavedChatLog | null>(null);
  // Must stay below the hook, as React needs the same hooks on each render. `ChatLogs` is
  // unmounted while the viewer is open, so going back mounts it again and reads the list anew.
  if (stream) return <ChatLogViewer stream={stream} onBack={() => setStream(null)} />;
  return (
    <div className="panel-columns">
      <div>
        {!isRemoteMode && <BackupCard />}
        <ReportsCard />
        {!isRemoteMode && <GuestChatCard />}
        {!isRemoteMode && <ShareCodesCard />}
      </div>
      <div>
        <ChatLogs onView={setStream} />
        {/* The bot's commands lead here. */}
        <div id="import-commands">{!isRemoteMode && <ImportCommandsCard />}</div>
      </div>
    </div>
  );
}
