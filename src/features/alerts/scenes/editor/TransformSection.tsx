/*
 * Lets the user place, size, turn, stack and align the selected layer. The controls read that
 * layer and its `change` function from `LayerFields.useEdited()`, so no layer is handed down as a
 * prop; `layers` serves only to find the depths in use. Each control works out a partial layer and
 * passes it to `change`. Positions and sizes are stored in percent of the canvas and turned into
 * stream pixels just for the number fields, then back again when a number is entered.
 */
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignStartHorizontal,
  AlignStartVertical,
  BringToFront,
  FlipHorizontal2,
  FlipVertical2,
  Lock,
  LockOpen,
  type LucideIcon,
  SendToBack,
} from 'lucide-react';
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { clamp } from '#shared/settings/rules.ts';
import { DockSection, IconButton } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { LayerFields } from './fields.ts';
import { SQUARE, sizeTo } from './geometry.ts';
import { ValueField } from './ValueField.tsx';

interface ToolProps {
  title: string;
  icon: LucideIcon;
  /** Changes the layer to this. */
  to: Partial<SceneElement>;
  /**
   * Left out for tools that act once, so that no `aria-pressed` is rendered and they aren't
   * announced as toggles. Only the two flips pass it.
   */
  pressed?: boolean;
}

/**
 * `to` is worked out when the parent renders, not at the click. A toggle such as `flipX: !flipX`
 * therefore relies on a new render after each change to carry the opposite value next time.
 */
function Tool({ title, icon: Icon, to, pressed }: ToolProps) {
  const { change } = LayerFields.useEdited();
  return (
    <IconButton
      small
      icon={Icon}
      iconSize={15}
      title={title}
      aria-pressed={pressed}
      onClick={() => change(to)}
    />
  );
}

function Arrange({ layers }: { layers: readonly SceneElement[] }) {
  const { section: layer, change } = LayerFields.useEdited();
  const { width, height, flipX, flipY } = layer;
  // The 0 keeps `Math.max` and `Math.min` finite when there are no layers, and makes the front at
  // least 1 and the back at most -1. With layers at -5 and -2, "Bring to front" gives 1 and "Send
  // to back" gives -6. The selected layer counts too if it is in the list, so one already in front
  // at 9 moves on to 10.
  const depths = [0, ...layers.map(({ zIndex }) => zIndex)];
  // The left and upper edges that put the layer's middle at 50 percent: a width of 30 gives x =
  // 35.
  const center = { x: 50 - width / 2, y: 50 - height / 2 };
  // Lucide names the align icons after the line they draw, so the ones called vertical belong to
  // the x axis. Right and bottom subtract the layer's own size, since x and y mark its left and
  // upper edges: a width of 30 goes to x = 70. "Square" multiplies by 16/9 because percent of the
  // height are shorter than percent of the width: a width of 18 gives a height of 32. Above a
  // width of 56.25 the height stops at 100.
  return (
    <>
      <span className="ui-label">{t('Order & flip')}</span>
      <div className="scene-icons">
        <Tool title={t('Bring to front')} icon={BringToFront} to={{ zIndex: Math.max(...depths) + 1 }} />
        <Tool title={t('Send to back')} icon={SendToBack} to={{ zIndex: Math.min(...depths) - 1 }} />
        <Tool
          title={t('Flip horizontally (mirror left ↔ right)')}
          icon={FlipHorizontal2}
          to={{ flipX: !flipX }}
          pressed={flipX}
        />
        <Tool
          title={t('Flip vertically (mirror top ↕ bottom)')}
          icon={FlipVertical2}
          to={{ flipY: !flipY }}
          pressed={flipY}
        />
      </div>
      <span className="ui-label">{t('Align to canvas')}</span>
      <div className="scene-icons">
        <Tool title={t('Align left')} icon={AlignStartVertical} to={{ x: 0 }} />
        <Tool title={t('Center horizontal')} icon={AlignCenterVertical} to={{ x: center.x }} />
        <Tool title={t('Align right')} icon={AlignEndVertical} to={{ x: 100 - width }} />
        <Tool title={t('Align top')} icon={AlignStartHorizontal} to={{ y: 0 }} />
        <Tool title={t('Center vertical')} icon={AlignCenterHorizontal} to={{ y: center.y }} />
        <Tool title={t('Align bottom')} icon={AlignEndHorizontal} to={{ y: 100 - height }} />
      </div>
      <div className="scene-tools">
        {(
          [
            [t('Center'), t('Center on canvas'), center],
            [t('Square'), t('Make square (height from width)'), { height: Math.min(100, width * SQUARE) }],
            [t('Fit'), t('Fill canvas'), { x: 0, y: 0, width: 100, height: 100 }],
          ] as const
        ).map(([label, title, to]) => (
          <button
            key={label}
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            title={title}
            onClick={() => change(to)}
          >
            {label}
          </button>
        ))}
      </div>
    </>
  );
}

/**
 * Flips the flag and resizes nothing. The flag takes effect at the next typed width or height,
 * where `size` below hands it to `sizeTo`.
 */
function ShapeLock() {
  const {
    section: { aspectLocked },
    change,
  } = LayerFields.useEdited();
  const Icon = aspectLocked ? Lock : LockOpen;
  return (
    <button
      type="button"
      className="value-lock"
      title={aspectLocked ? t('Aspect locked: click to unlock') : t('Aspect unlocked: click to lock')}
      aria-label={aspectLocked ? t('Unlock aspect ratio') : t('Lock aspect ratio')}
      aria-pressed={aspectLocked}
      onClick={() => change({ aspectLocked: !aspectLocked })}
    >
      <Icon size={12} aria-hidden="true" />
    </button>
  );
}

interface TransformSectionProps {
  /** All of the scene. */
  layers: readonly SceneElement[];
  /** The size of the stream, in pixels. */
  width: number;
  /**
   * Both sizes must be above zero, because typed pixels are divided by them to get percent.
   */
  height: number;
}

/** Where the layer stands, and how large it is: stored in percent, shown in pixels of the stream. */
export function TransformSection({ layers, width: most, height: mostDown }: TransformSectionProps) {
  // The stream's size is renamed here, as the layer has a `width` and `height` of its own in
  // percent.
  const { section: layer, change } = LayerFields.useEdited();
  const { x, y, width, height, rotation, opacity, aspectLocked } = layer;

  // An x or y field. On a stream 1920 wide, 25 percent shows as 480, and typing 960 stores 50. The
  // clamp bounds the left or upper edge alone and leaves the layer's size out of account.
  const place = (label: string, name: 'x' | 'y', percent: number, pixels: number) => (
    <ValueField
      label={label}
      unit="px"
      min={0}
      max={pixels}
      value={(percent * pixels) / 100}
      onChange={to => change({ [name]: clamp((to / pixels) * 100, 0, 100) })}
    />
  );
  // A width or height field. It goes through `sizeTo` rather than straight to `change`, so that a
  // locked layer gets both sides in one update: at 30 by 10 percent, typing 1152 of 1920 pixels
  // gives 60 by 20. The least is one pixel, which keeps a side from becoming zero and losing its
  // ratio.
  const size = (label: string, side: 'width' | 'height', percent: number, pixels: number) => (
    <ValueField
      label={label}
      unit="px"
      min={1}
      max={pixels}
      value={(percent * pixels) / 100}
      onChange={to => change(sizeTo(layer, side, (to / pixels) * 100, aspectLocked))}
      extra={side === 'width' && <ShapeLock />}
    />
  );
  // Rotation and opacity are stored just as they are shown, so their values pass through without
  // conversion.
  return (
    <DockSection dense title={t('Transform')}>
      <Arrange layers={layers} />
      <div className="value-fields">
        {place(t('X'), 'x', x, most)}
        {place(t('Y'), 'y', y, mostDown)}
        {size(t('W'), 'width', width, most)}
        {size(t('H'), 'height', height, mostDown)}
        <ValueField
          label={t('Rotation')}
          unit="°"
          min={-180}
          max={180}
          value={rotation}
          onChange={to => change({ rotation: to })}
        />
        <ValueField
          label={t('Opacity')}
          min={0}
          max={1}
          value={opacity}
          onChange={to => change({ opacity: to })}
        />
      </div>
    </DockSection>
  );
}
