/*
 * Draws one key as a list item that a transform puts in its place, with a main button and at most
 * one corner button. Editing decides what they do: outside it a click presses the key and the
 * corner opens its settings; during it the pointer drags the item, the keyboard moves it and the
 * corner removes it. It keeps no state, so every change goes through the callbacks and comes back
 * as props.
 */
import { Settings, X } from 'lucide-react';
import type { MouseEvent, PointerEvent } from 'react';
import { stepOf } from '../../../components/controls/index.ts';
import { placeOf } from '../../../components/nav/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { parseDeckKeyId } from './keyIds.ts';

/** The page that a key's settings stand on. */
const DECK_KEY_SETTINGS_TAB: Readonly<Record<string, string>> = {
  censor: 'censor',
  testalerts: 'alertBox',
  ttsskip: 'ttsEngine',
  ttsstop: 'ttsEngine',
  ttstoggle: 'ttsAudience',
  songreq: 'musicRequests',
  songskip: 'musicRequests',
  poll: 'polls',
  prediction: 'polls',
  wheel: 'wheel',
  timer: 'timer',
  action: 'triggers',
};

/** The picture is drawn by the app; until it is there, the key is dark. */
export const DeckKeyImage = ({ image }: { image: string | undefined }) => (
  <span className="home-key-face">{image && <img src={image} alt="" draggable={false} />}</span>
);

interface DeckKeyButtonProps {
  deckKey: string;
  words: { name: string; title: string };
  image: string | undefined;
  /** What the picture says, such as "Muted". */
  state: string | undefined;
  /**
   * In pixels from the top left of the list: the key's cell, or the pointer's path while it is
   * dragged.
   */
  place: { x: number; y: number };
  isBusy: boolean;
  isEditing: boolean;
  isDragged: boolean;
  /**
   * The event is passed on whole, because the deck reads from it whether this was the second click
   * of a double click.
   */
  onPress: (event: MouseEvent) => void;
  onRemove: () => void;
  /** By the keyboard: one place on, or back. */
  onMove: (by: 1 | -1) => void;
  /**
   * Called from the list item, so `currentTarget` is the whole key and not the button inside it.
   */
  onGrab: (event: PointerEvent<HTMLElement>) => void;
}

/**
 * The remove button stops its pointerdown from reaching the list item; otherwise pressing it would
 * also start a drag.
 */
export function DeckKeyButton(props: DeckKeyButtonProps) {
  const { deckKey, words, image, state, place, isBusy, isEditing, isDragged } = props;
  const { name, title } = words;
  // Only the id counts here, so every "action?action=…" key leads to the same page. An id that is
  // not in the table gives undefined, and the key then has no gear.
  const settingsTab = DECK_KEY_SETTINGS_TAB[parseDeckKeyId(deckKey).id];
  return (
    <li
      className="home-key"
      data-editing={isEditing || undefined}
      data-dragged={isDragged || undefined}
      style={{ transform: `translate(${place.x}px, ${place.y}px)` }}
      onPointerDown={isEditing ? props.onGrab : undefined}
    >
      <button
        type="button"
        title={isEditing ? t('Drag to reorder') : title}
        aria-label={state && !isEditing ? `${name}${comma()}${state}` : name}
        aria-busy={isBusy || undefined}
        onClick={event => !isEditing && props.onPress(event)}
        onKeyDown={event => {
          // Outside editing this is false, so the browser keeps its own handling of the key, such
          // as Enter for a click.
          const step = isEditing && stepOf(event.key);
          if (!step) return;
          event.preventDefault();
          props.onMove(step);
        }}
      >
        <DeckKeyImage image={image} />
      </button>
      {isEditing ? (
        <button
          type="button"
          className="home-key-corner"
          title={t('Take it off')}
          aria-label={t('Take {name} off your deck', { name })}
          onPointerDown={event => event.stopPropagation()}
          onClick={props.onRemove}
        >
          <X size={11} strokeWidth={3} aria-hidden="true" />
        </button>
      ) : (
        settingsTab &&
        placeOf(settingsTab) && (
          <button
            type="button"
            className="home-key-corner home-key-gear"
            title={t('Settings for {name}', { name })}
            aria-label={t('Settings for {name}', { name })}
            onClick={() => openTab(settingsTab)}
          >
            <Settings size={11} aria-hidden="true" />
          </button>
        )
      )}
    </li>
  );
}
