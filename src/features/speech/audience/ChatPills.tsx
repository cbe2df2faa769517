/*
 * Draws one toggle pill per chat and keeps no state of its own: the parent answers isOn at each
 * render and stores the change in onToggle.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { TogglePill } from '../../../components/controls/index.ts';
import { chatLabel } from './audiences.ts';

interface ChatPillsProps {
  /**
   * Shown in this order; ids are also the keys, so no duplicates.
   */
  chats: readonly PlatformId[];
  isOn: (chat: PlatformId) => boolean;
  onToggle: (chat: PlatformId, on: boolean) => void;
}

/** Which chats are read. */
export const ChatPills = ({ chats, isOn, onToggle }: ChatPillsProps) => (
  <div className="sd-toggle-pills">
    {chats.map(chat => (
      <TogglePill
        key={chat}
        platform={chat}
        label={<span translate="no">{chatLabel(chat)}</span>}
        checked={isOn(chat)}
        onChange={on => onToggle(chat, on)}
      />
    ))}
  </div>
);
