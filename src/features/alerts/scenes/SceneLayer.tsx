import type { CSSProperties } from 'react';
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { edgeFor } from '../../../components/controls/colors.ts';
import { Picture } from '../../../components/controls/images.tsx';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { easingCurve } from '../../../overlay/motion.ts';
import { useFitted } from '../../../overlay/useFitted.ts';
import { ownFileAddress } from '../../../services/fileAddresses.ts';
import { AvatarBubble } from './AvatarBubble.tsx';
import { placeOf } from './place.ts';
import type { SceneContext } from './plays.ts';
import { fillSceneTemplate } from './words.ts';

export type Phase = 'enter' | 'loop' | 'exit';

interface ContentProps {
  layer: SceneElement;
  context: SceneContext;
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
  <Picture className="scene-picture" src={ownFileAddress(url)} />
);

function SceneText({ layer, context }: ContentProps) {
  const text = fillSceneTemplate(layer.text, context);
  const lang = useCjkLanguage(text);
  const { ref, size } = useFitted<HTMLDivElement>(text, {
    size: layer.fontSize,
    family: layer.fontFamily,
    weight: layer.fontWeight,
  });
  return (
    <div
      ref={ref}
      className={`scene-text fitted ${layer.textShadow ? 'over-game' : ''}`}
      lang={lang}
      style={{
        ...size,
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

function Content({ layer, context }: ContentProps) {
  switch (layer.type) {
    case 'text':
      return <SceneText layer={layer} context={context} />;
    case 'emoji':
      return <EmojiGlyph emoji={layer.emoji} />;
    case 'image':
      return layer.imageUrl && <ScenePicture url={layer.imageUrl} />;
    case 'avatar':
      return <AvatarBubble from={layer.avatarPlatform} context={context} />;
  }
}

function motionOf({ enterAnimation, enterDelay, exitAnimation }: SceneElement, phase: Phase) {
  const motion = { enter: enterAnimation, loop: null, exit: exitAnimation }[phase];
  if (!motion) return undefined;
  const { type, durationMs, easing } = motion;
  const curve = easing === 'bounce' ? easingCurve(easing) : easing;
  return `scene-${phase}-${type} ${durationMs}ms ${curve} ${phase === 'enter' ? enterDelay : 0}ms both`;
}

/** Goes on while the layer leaves. */
function loopOf({ loopAnimation }: SceneElement, phase: Phase) {
  if (!loopAnimation || phase === 'enter') return undefined;
  const { type, durationMs, iterationCount } = loopAnimation;
  return `scene-loop-${type} ${durationMs}ms linear ${iterationCount}`;
}

const ALIGNED: Record<SceneElement['textAlign'], CSSProperties['justifyContent']> = {
  left: 'flex-start',
  center: 'center',
  right: 'flex-end',
};

interface SceneLayerProps extends ContentProps {
  phase: Phase;
}

/** One layer of a scene on stream. */
export const SceneLayer = ({ layer, context, phase }: SceneLayerProps) => (
  <div className="scene-layer" style={{ ...placeOf(layer), opacity: layer.opacity }}>
    <div className="scene-motion" style={{ animation: motionOf(layer, phase) }}>
      <div
        className="scene-loop"
        data-loop={layer.loopAnimation?.type}
        style={{
          animation: loopOf(layer, phase),
          justifyContent: layer.type === 'text' ? ALIGNED[layer.textAlign] : 'center',
        }}
      >
        <Content layer={layer} context={context} />
      </div>
    </div>
  </div>
);
