/*
 * Draws one layer of a scene: its box on the page, and within it one element for the enter or exit
 * motion and another for the loop. They are separate so that a layer can go on looping while it
 * leaves. The phase comes from the player and is turned into CSS animation strings, whose names
 * must match keyframes in the stylesheet. What is inside depends on the layer's type; the text,
 * emoji and picture parts are exported for use elsewhere too.
 */
import type { CSSProperties } from 'react';
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { edgeFor } from '../../../components/controls/colors.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { easingCurve } from '../../../overlay/motion.ts';
import { useFitted } from '../../../overlay/useFitted.ts';
import { ownFileAddress } from '../../../services/fileAddresses.ts';
import { FreshPicture } from '../FreshPicture.tsx';
import { AvatarBubble } from './AvatarBubble.tsx';
import { placeOf } from './place.ts';
import type { SceneContext } from './plays.ts';
import { fillSceneTemplate } from './words.ts';

/**
 * In order of time: a player begins with enter and moves on by timers.
 */
export type Phase = 'enter' | 'loop' | 'exit';

interface ContentProps {
  layer: SceneElement;
  context: SceneContext;
  /** Of the canvas on which the scene was made, in pixels: its text grows with its boxes. */
  width: number;
}

/** As large as fits, whatever the shape of its box. */
export const EmojiGlyph = ({ emoji }: Pick<SceneElement, 'emoji'>) => (
  <svg className="scene-picture" viewBox="0 0 100 100" aria-hidden="true">
    <text x="50" y="50" fontSize="80" textAnchor="middle" dominantBaseline="central">
      {emoji || '✨'}
    </text>
  </svg>
);

export const ScenePicture = ({ url }: { url: string }) => (
  <FreshPicture className="scene-picture" src={ownFileAddress(url)} />
);

/** Letters smaller than this are no title any more, on a canvas of usual size. */
const LEAST = 15;

/** Drawn by the editor, too: what stands on one line there does so on stream. */
export function SceneText({ layer, context, width, whenEmpty = '' }: ContentProps & { whenEmpty?: string }) {
  const text = fillSceneTemplate(layer.text, context) || whenEmpty;
  const lang = useCjkLanguage(text);
  // Turns canvas pixels into a share of the scene's width: 48 pixels on a canvas of 1200 are 0.04,
  // which makes 76.8 pixels on a page 1920 wide. Where --scene-width isn't set, the page's own
  // width counts.
  const sized = (pixels: number) => `calc(var(--scene-width, 100vw) * ${pixels / width})`;
  const { ref } = useFitted<HTMLDivElement>(text, {
    size: layer.fontSize,
    family: layer.fontFamily,
    weight: layer.fontWeight,
  });
  return (
    <div
      ref={ref}
      className={`scene-text fitted ${layer.textShadow ? 'over-game' : ''}`}
      lang={lang}
      dir="auto"
      style={{
        '--size': sized(layer.fontSize),
        '--least': sized(LEAST),
        '--edge': edgeFor(layer.color),
        color: layer.color,
        fontFamily: fontStack(layer.fontFamily),
        fontWeight: layer.fontWeight,
        textAlign: layer.textAlign,
      }}
    >
      {text}
    </div>
  );
}

/**
 * Draws what the type asks for. An image layer without an address stays empty.
 */
function Content({ layer, context, width }: ContentProps) {
  switch (layer.type) {
    case 'text':
      return <SceneText layer={layer} context={context} width={width} />;
    case 'emoji':
      return <EmojiGlyph emoji={layer.emoji} />;
    case 'image':
      return layer.imageUrl && <ScenePicture url={layer.imageUrl} />;
    case 'avatar':
      return <AvatarBubble from={layer.avatarPlatform} context={context} />;
  }
}

/**
 * A fade of 400 ms with a delay of 200 gives "scene-enter-fade 400ms ease-out 200ms both". The
 * "both" applies the first keyframe during the delay, so the layer doesn't show before its turn,
 * and holds the last one after the exit until the scene is gone.
 */
function motionOf({ enterAnimation, enterDelay, exitAnimation }: SceneElement, phase: Phase) {
  // No motion of its own in the loop phase: the layer then stands in its plain style.
  const motion = { enter: enterAnimation, loop: null, exit: exitAnimation }[phase];
  if (!motion) return undefined;
  const { type, durationMs, easing } = motion;
  // CSS has no keyword for bounce, so that one is replaced by a curve. The other names are valid
  // CSS as they are.
  const curve = easing === 'bounce' ? easingCurve(easing) : easing;
  // The delay belongs to the entrance; layers begin to leave together.
  return `scene-${phase}-${type} ${durationMs}ms ${curve} ${phase === 'enter' ? enterDelay : 0}ms both`;
}

/** Goes on while the layer leaves. */
function loopOf({ loopAnimation }: SceneElement, phase: Phase) {
  // The loop waits for the enter phase to end. From loop to exit the string stays the same, so the
  // browser doesn't start the animation over.
  if (!loopAnimation || phase === 'enter') return undefined;
  const { type, durationMs, iterationCount } = loopAnimation;
  return `scene-loop-${type} ${durationMs}ms linear ${iterationCount}`;
}

/**
 * Moves the text's box within the layer, while textAlign arranges the lines inside that box.
 */
export const ALIGNED: Record<SceneElement['textAlign'], CSSProperties['justifyContent']> = {
  left: 'flex-start',
  center: 'center',
  right: 'flex-end',
};

interface SceneLayerProps extends ContentProps {
  /**
   * Shared by the layers of a scene; each has its own delay and durations within it.
   */
  phase: Phase;
}

/** One layer of a scene on stream. */
export const SceneLayer = ({ layer, context, width, phase }: SceneLayerProps) => (
  <div
    className="scene-layer"
    style={{
      ...placeOf(layer),
      // The shorter one, of the whole page.
      '--side': `min(${layer.width}vw, ${layer.height}vh)`,
      opacity: layer.opacity,
    }}
  >
    <div className="scene-motion" style={{ animation: motionOf(layer, phase) }}>
      <div
        className="scene-loop"
        data-loop={layer.loopAnimation?.type}
        style={{
          animation: loopOf(layer, phase),
          justifyContent: layer.type === 'text' ? ALIGNED[layer.textAlign] : 'center',
        }}
      >
        <Content layer={layer} context={context} width={width} />
      </div>
    </div>
  </div>
);
