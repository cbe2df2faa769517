/*
 * Shows the chat styles as a radio group of pictures that can be previewed, chosen and, for a few
 * seconds, undone. Pointing at or focusing a tile goes through point, which sets the hint and
 * calls onPeek; a click ends the peek and goes through useUndo, which remembers the earlier style
 * and calls onChoose. The style on stream is not kept here but worked out from settings, so the
 * gallery follows changes made elsewhere.
 */
import type { ChatStyleId } from '#shared/chatStyleIds.ts';
import './gallery.css';
import { Check } from 'lucide-react';
import { type KeyboardEvent, memo, useEffect, useRef, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { PictureChoice } from '../../../components/controls/index.ts';
import { isWhatsNewFresh } from '../../../components/updates/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { ChatStylePreviewTile } from '../chatStyles/ChatStylePreviewTile.tsx';
import { CHAT_STYLES, type ChatStyle, chatStyleOf } from '../chatStyles/styles.ts';

/**
 * How long the undo stays on offer, in milliseconds, counted anew from each choice.
 */
const UNDO_MS = 8000;
/**
 * Both axes walk the tiles in document order, so the down arrow goes to the next tile and not to
 * the row below.
 */
const STEPS: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

interface StyleGalleryProps {
  /** The settings as the chat overlay draws them. */
  settings: Settings;
  /**
   * Called for a click on another style and for an undo, but not for a click on the style that is
   * already on stream.
   */
  onChoose: (style: string) => void;
  /** Shows a style in the preview without putting it on stream; null ends that. */
  onPeek: (style: ChatStyleId | null) => void;
}

/** The way back from the styles that were tried within the last seconds: to the one before the first of them. */
function useUndo(current: string, onChoose: (style: string) => void) {
  // The style to go back to and the last one chosen here; null when there is nothing to undo.
  const [tried, setTried] = useState<{ before: string; to: string } | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this, a timeout still pending at unmount would go on to set state of a gallery that is
  // gone.
  useEffect(() => () => clearTimeout(timer.current), []);

  function choose(to: string) {
    clearTimeout(timer.current);
    // As long as the last choice is still the current style, the first starting point is kept:
    // going from A to B to C leaves before at A and to at C. If the style was changed in another
    // way since, the trail starts afresh from the current one.
    const before = tried?.to === current ? tried.before : current;
    // Choosing the starting point again by hand is as good as an undo, so nothing is left to
    // offer.
    setTried(before === to ? null : { before, to });
    timer.current = setTimeout(() => setTried(null), UNDO_MS);
    onChoose(to);
  }
  function undo() {
    clearTimeout(timer.current);
    if (tried) onChoose(tried.before);
    setTried(null);
  }
  // Another way to the style, such as a reset, has no undo.
  return { choose, undo: tried?.to === current ? undo : null };
}

/** Fourteen of them stand in the grid, and the pointer passes over many. */
const Picture = memo(ChatStylePreviewTile);

interface TileProps {
  style: ChatStyle;
  settings: Settings;
  isOnStream: boolean;
  isNew: boolean;
  onPoint: (style: ChatStyleId | null) => void;
  onClick: () => void;
}

/**
 * Only the tile on stream can be reached with Tab; the arrow keys move focus to the others. Focus
 * and blur do the same as the pointer entering and leaving, so the keyboard gets the preview too.
 */
const Tile = ({ style: { id, name }, settings, isOnStream, isNew, onPoint, onClick }: TileProps) => (
  <PictureChoice
    picture={<Picture styleId={id} settings={settings} />}
    isChosen={isOnStream}
    role="radio"
    aria-checked={isOnStream}
    aria-label={t(name)}
    tabIndex={isOnStream ? 0 : -1}
    onPointerEnter={() => onPoint(id)}
    onPointerLeave={() => onPoint(null)}
    onFocus={() => onPoint(id)}
    onBlur={() => onPoint(null)}
    onClick={onClick}
  >
    {t(name)}
    {isNew && <i className="style-new" title={t('New [badge]')} />}
  </PictureChoice>
);

/** Every look of the chat as a small picture. Pointing at one tries it in the preview, a click puts it on stream. */
export function StyleGallery({ settings, onChoose, onPeek }: StyleGalleryProps) {
  const onStream = chatStyleOf(settings);
  const { choose, undo } = useUndo(onStream.id, onChoose);
  const [pointed, setPointed] = useState<ChatStyle | null>(null);
  const hasNews = isWhatsNewFresh('chat-styles');

  // Ends a running peek on unmount. The effect goes through the ref because LookTab passes a new
  // onPeek on each render: with that function as a dependency, the cleanup would run each time and
  // cut the preview short.
  const latestPeek = useLatest(onPeek);
  useEffect(() => () => latestPeek.current(null), []);

  // The style on stream counts as pointing at nothing, just like null: the search finds no match,
  // and both the hint and the peek are cleared.
  function point(id: ChatStyleId | null) {
    const style = CHAT_STYLES.find(one => one.id === id && id !== onStream.id);
    setPointed(style ?? null);
    onPeek(style?.id ?? null);
  }

  // Moves focus only. The newly focused tile starts its preview through onFocus, and the stream
  // changes only with onClick.
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = STEPS[event.key];
    if (!step) return;
    // Keeps the arrow keys from scrolling the page as well.
    event.preventDefault();
    const tiles = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')];
    const at = tiles.indexOf(event.target as HTMLElement);
    // Wraps at both ends. With 14 tiles, a step on from the last is 14 % 14 = 0, the first; a step
    // back from the first is -1 % 14 = -1, which at() reads as the last.
    tiles.at((at + step) % tiles.length)?.focus();
  }

  function hint() {
    if (pointed) return t('Previewing {name}. Click the tile to use it.', { name: t(pointed.name) });
    return hasNews
      ? t('New looks added. Point at one to try it in the preview.')
      : t('Point at a look to try it in the preview.');
  }

  return (
    <div className="style-gallery">
      <header>
        <b>
          <Check size={14} strokeWidth={3} aria-hidden="true" />
          {t('On stream: {name}', { name: t(onStream.name) })}
        </b>
        <p aria-live="polite">{hint()}</p>
      </header>
      <div className="sd-pictures" role="radiogroup" aria-label={t('Chat style')} onKeyDown={onKeyDown}>
        {CHAT_STYLES.map((style: ChatStyle) => (
          <Tile
            key={style.id}
            style={style}
            settings={settings}
            isOnStream={style.id === onStream.id}
            isNew={hasNews && Boolean(style.isNew) && style.id !== onStream.id}
            onPoint={point}
            onClick={() => {
              // The pointer is still over the tile after a click, so the peek is ended here and
              // not left to onPointerLeave.
              point(null);
              if (style.id !== onStream.id) choose(style.id);
            }}
          />
        ))}
      </div>
      {undo && (
        <div className="style-undo" role="status">
          <span>{t("Your stream's chat is now {name}", { name: t(onStream.name) })}</span>
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={undo}>
            {t('Undo')}
          </button>
        </div>
      )}
    </div>
  );
}
