/*
 * Draws a sample of a chat style by running fixed messages through ChatMessageView. The settings
 * passed in still shape it, apart from the style, the two font sizes, censoring and translation,
 * which are overridden for the tile.
 */
import type { ChatStyleId } from '#shared/chatStyleIds.ts';
import './previewTile.css';
import type { ChatLine } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import { ChatMessageView } from '../message/ChatMessageView.tsx';

const SAMPLES: readonly (ChatLine & { id: string })[] = [
  { id: 'cs-1', user: 'luna', platform: 'twitch', text: 'hi chat!' },
  { id: 'cs-2', user: 'BrightOwl', platform: 'youtube', text: 'GG that was close' },
];

interface TileProps {
  styleId: ChatStyleId;
  settings: Settings;
  /**
   * A small tile shows both samples, a normal one just the second.
   */
  isSmall?: boolean;
}

/** A still picture of a style, which fills the box that it stands in. */
export function ChatStylePreviewTile({ styleId, settings, isSmall = false }: TileProps) {
  // A copy, with censor and translation copied too before they are switched off, so the caller's
  // settings stay as they were.
  const look: Settings = {
    ...settings,
    chatStyle: styleId,
    fontSize: 14,
    usernameFontSize: 10,
    censor: { ...settings.censor, enabled: false },
    translation: { ...settings.translation, enabled: false },
  };
  return (
    <div className={isSmall ? 'style-tile small' : 'style-tile'} aria-hidden="true" translate="no">
      <div>
        {(isSmall ? SAMPLES : SAMPLES.slice(1)).map(message => (
          <ChatMessageView
            key={message.id}
            message={message}
            settings={look}
            isGrouped={false}
            isNextGrouped={false}
            isFresh={false}
          />
        ))}
      </div>
    </div>
  );
}
