/*
 * Lays out the quick-command tiles by category and runs an action when one is clicked. The layout
 * comes from the window settings. `Tiles` gathers the live settings, the window and the chat modes
 * into one context, and hands the same one to each tile. A tile asks its action for the on state,
 * words and color with that context, then runs it with the same one.
 */
import { Check, Zap } from 'lucide-react';
import { useState } from 'react';
import type { QuickTile } from '#shared/settings/quickCommands.ts';
import { useMoment } from '../../../components/controls/copying.tsx';
import { FitText } from '../../../components/nav/FitText.tsx';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { QUICK_ACTIONS, type TileContext, wordsFor } from '../quickCommands/actions.ts';
import type { ChatModes } from '../quickCommands/chatModes.ts';
import { effectiveQuickCommands } from '../quickCommands/layout.ts';
import { useWindowSettings } from '../window/chatWindow.ts';
import { Panel } from './Panel.tsx';

/**
 * How long the tick stands in place of a tile's sign.
 */
const DONE_MS = 700;
/**
 * All off is only the starting state: the panel's body unmounts when it folds, and the modes begin
 * here again.
 */
const NO_MODES: ChatModes = { slow: false, emote: false, follower: false, sub: false };

interface TileProps {
  tile: QuickTile;
  context: TileContext;
  /**
   * The tile's own `labelPlacement` wins over that of the layout, so a single tile can go without
   * its label.
   */
  hasLabel: boolean;
}

function Tile({ tile, context, hasLabel }: TileProps) {
  const [isDone, showDone] = useMoment(DONE_MS);
  // Each `actionId` in the layout must be a key of `QUICK_ACTIONS`, as nothing below allows for a
  // missing action.
  const action = QUICK_ACTIONS[tile.actionId]!;
  // An action without `isOn` counts as off here, and its `aria-pressed` stays undefined, so it
  // isn't announced as a toggle.
  const isOn = action.isOn?.(context) ?? false;
  // An own label replaces the translated one in both states, so it doesn't change when the tile
  // goes on.
  const label = tile.label ?? t(wordsFor(action.label, isOn));
  // `||` and not `??`: an empty tooltip also falls back to the label, since this text is the
  // button's accessible name too.
  const title = t(wordsFor(action.tooltip, isOn)) || label;
  // A pair: the first color for off, the second for on. A color for off lights the tile as well,
  // since `data-lit` asks only whether there is one.
  const color = action.colors?.[isOn ? 1 : 0];
  return (
    <button
      type="button"
      className="quick-tile"
      title={title}
      aria-label={title}
      aria-pressed={action.isOn && isOn}
      data-done={isDone || undefined}
      data-danger={action.isDangerous}
      data-lit={isOn || color !== undefined || undefined}
      style={color ? { '--lit': color } : undefined}
      onClick={async () => {
        // The tick shows only when the action resolves to something truthy.
        if (await action.run(context)) showDone();
      }}
    >
      <span className="quick-sign" aria-hidden="true">
        {isDone ? (
          <Check size={18} />
        ) : tile.image ? (
          <img src={tile.image} alt="" />
        ) : (
          (tile.icon ?? wordsFor(action.icon, isOn))
        )}
      </span>
      {hasLabel && <FitText text={label} min={4} oneLine />}
    </button>
  );
}

function Tiles() {
  const layout = effectiveQuickCommands(useWindowSettings().settings.quickCommands);
  const settings = {
    tts: useSetting('tts'),
    music: useSetting('music'),
    productionMode: useSetting('productionMode'),
    censor: useSetting('censor'),
  };
  // Twitch is never asked: what was set elsewhere isn't known here.
  const [chatModes, setChatModes] = useState(NO_MODES);
  // Made anew with each render, so a click works with the latest settings. The modes are held
  // here, above the tiles, so that all of them see the same ones.
  const context = { settings, page: useAppWindow(), chatModes, setChatModes };
  return layout.categories.map(({ id, name, tiles }) => {
    // Hidden tiles go first, so that a category with nothing else in it loses its heading too.
    const shown = tiles.filter(({ hidden }) => !hidden);
    if (shown.length === 0) return null;
    return (
      <div key={id}>
        <h3>{t(name)}</h3>
        <div className="quick-tiles">
          {shown.map(tile => (
            <Tile
              key={tile.actionId}
              tile={tile}
              context={context}
              hasLabel={(tile.labelPlacement ?? layout.labelPlacement) !== 'hidden'}
            />
          ))}
        </div>
      </div>
    );
  });
}

/** Small buttons for what a streamer does in the middle of a game. */
export const QuickCommands = () => (
  <Panel name="quickCommands" icon={Zap} title={t('Quick Commands')}>
    <Tiles />
  </Panel>
);
