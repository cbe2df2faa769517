import '../../../overlay/page.css';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { AppState } from '#shared/contract/hub.ts';
import type { CarrouselOverlay as Look } from '#shared/settings/carrousel.ts';
import { formatDate, t } from '../../../i18n/index.ts';
import { profileSection, queryValue } from '../../../live/sourceAddress.ts';
import { previewMode, useOverlay } from '../../../overlay/useOverlay.ts';
import { useTick } from '../../../overlay/useTick.ts';
import { TipPill } from './TipPill.tsx';
import { clockWords, shownTips, type Tip } from './tips.ts';
import { useRotation } from './useRotation.ts';

const profile = queryValue(new URLSearchParams(location.search), 'carrouselProfile');
const showsAll = previewMode === 'all';
const MINUTE_MS = 60_000;

/** Until the app has judged them, only what always shows is known to show. */
const UNJUDGED: AppState = { flags: { always: true }, vars: {} };

/** The pill in a box that follows the width of its text. */
function Turning({ tips, look }: { tips: readonly Tip[]; look: Look }) {
  const { index, isLeaving } = useRotation(tips.length, look);
  const tip = tips[index]!;
  const copy = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState<number>();
  useLayoutEffect(() => {
    // Also when a font or a picture arrives late.
    const sizes = new ResizeObserver(() => setWidth(Math.ceil(copy.current!.getBoundingClientRect().width)));
    sizes.observe(copy.current!);
    return () => sizes.disconnect();
  }, []);

  return (
    <>
      <TipPill ref={copy} tip={tip} look={look} className="tip-copy" />
      <div className="tip-box" style={{ width, transitionDuration: `${look.widthTweenMs}ms` }}>
        <div
          key={`${index} ${isLeaving}`}
          className="tip-turn"
          data-motion={look.animation}
          data-leaving={isLeaving || undefined}
          style={{
            '--aside': look.alignment === 'right' ? '60px' : '-60px',
            animationDuration: `${isLeaving ? look.exitMs : look.enterMs}ms`,
          }}
        >
          <TipPill tip={tip} look={look} />
        </div>
      </div>
    </>
  );
}

const Place = ({ look, children }: { look: Look; children: ReactNode }) => (
  <div
    className="overlay-page tips"
    data-align={look.alignment}
    data-top={look.vertical === 'top' || undefined}
    style={{ padding: `${look.edgeY}px ${look.edgeX}px` }}
  >
    {children}
  </div>
);

/** Short tips in OBS, one after the other. */
export default function CarrouselOverlay() {
  const [app, setApp] = useState(UNJUDGED);
  const followAppState = (news: Partial<AppState> | null) =>
    setApp(({ flags, vars }) => ({ flags: news?.flags ?? flags, vars: news?.vars ?? vars }));
  const look = useOverlay<Look>(settings => profileSection(settings, 'carrouselOverlay', profile), {
    keepsMissing: true,
    frames: { hello: ({ config }) => followAppState(config.appState), appState: followAppState },
  });
  useTick(MINUTE_MS);
  if (!look) return null;

  const now = new Date();
  const values = { ...clockWords(now, formatDate(now, { weekday: 'long' })), ...app.vars };
  const tips = shownTips(look, showsAll ? null : app.flags, values, t);
  if (tips.length === 0) return null;
  return (
    <Place look={look}>
      {showsAll ? (
        tips.map((tip, index) => <TipPill key={index} tip={tip} look={look} />)
      ) : (
        <Turning tips={tips} look={look} />
      )}
    </Place>
  );
}
