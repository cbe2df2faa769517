/*
 * Draws one button for each new chat style, with a preview that uses the current look settings. A
 * click calls the same onOpen for each tile, so it doesn't pick a style.
 */
import type { ChatStyleId } from '#shared/chatStyleIds.ts';
import { t } from '../../../i18n/index.ts';
import { useLook } from '../../../live/index.tsx';
import { ChatStylePreviewTile, chatStyleOf } from '../../chat/index.ts';

/**
 * The tiles stand in this order.
 */
const NEW_STYLES: readonly ChatStyleId[] = ['petal', 'broadcast', 'clean'];

/** Each new style, drawn small with the streamer's own settings. */
export default function StyleTiles({ onOpen }: { onOpen: () => void }) {
  const settings = useLook();
  return (
    <div className="home-styles">
      {NEW_STYLES.map(id => {
        // Serves as tooltip, accessible name and caption, so all three stay alike in each
        // language.
        const name = t(chatStyleOf({ chatStyle: id }).name);
        return (
          <button key={id} type="button" title={name} aria-label={name} onClick={onOpen}>
            <ChatStylePreviewTile styleId={id} settings={settings} isSmall />
            <span>{name}</span>
          </button>
        );
      })}
    </div>
  );
}
