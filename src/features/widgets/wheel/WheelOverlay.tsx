/*
 * Shows a spin of the wheel from start to winner. A `wheelSpin` frame goes to `start`, which sets
 * `spin`; its angles and duration drive a CSS animation, and the end of that calls `land`. Once
 * the phase is no longer `spinning`, the winner's name appears on the slice and below the wheel.
 * Without a spin the page is empty, except in a preview, which shows the saved entries at rest.
 * Sounds play only where `isHeardHere` agrees.
 */
import '../../../overlay/narrow.css';
import '../../../overlay/page.css';
import { useEffect, useMemo, useState } from 'react';
import { isOnWheel, type WheelEntry } from '#shared/settings/wheel.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { isHeardHere } from '../../../overlay/heardHere.ts';
import { useFitted } from '../../../overlay/useFitted.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { usePageSize } from '../../../overlay/usePageSize.ts';
import { LABEL_AT, slicesOf } from './geometry.ts';
import { createWheelSounds } from './sounds.ts';
import { useShownWheel } from './useShownWheel.ts';
import { WheelDisc, WheelFrame, type WheelLook } from './WheelDisc.tsx';

const KINDS = ['wheel'];
const BLANK: WheelEntry = { label: '', weight: 1, color: '#3a3a48' };

/** The saved wheel at rest. One that can't be spun yet is filled up with blank slices. */
function restingWheel(items: readonly WheelEntry[]) {
  const there = items.filter(isOnWheel);
  // At least two slices, and no blanks when there are enough entries: none gives two blanks, one
  // gives itself and a blank, three give just those three.
  return slicesOf([...there, BLANK, BLANK].slice(0, Math.max(2, there.length)));
}

interface WinnerProps {
  label: string;
  look: WheelLook;
}

/** Who has won, upright in the slice and across its neighbours: it can be read on a phone. */
function WinnerName({ label, look }: WinnerProps) {
  // The radius of the slices in `WheelDisc`, so that `--up` puts the name where the labels sit.
  const radius = look.size / 2 - 4;
  // Grows with the wheel but starts no smaller than the labels: at size 400 the radius is 196, and
  // 0.24 of it is 47, well above a text size of 15.
  const { ref, size } = useFitted<HTMLDivElement>(label, {
    size: Math.max(look.fontSize, 0.24 * radius),
    family: look.fontFamily,
    isWhole: true,
  });
  return (
    <div
      ref={ref}
      className="wheel-name viewer-name fitted over-game"
      dir="auto"
      style={{
        ...size,
        '--least': `${look.fontSize}px`,
        '--room': `${1.4 * radius}px`,
        '--up': `${-LABEL_AT * radius}px`,
      }}
    >
      {label}
    </div>
  );
}

interface PillProps extends WinnerProps {
  /** What it may take across, and down from its place below the wheel. */
  room: number;
  below: number;
}

/**
 * Gets the saved look, not the shrunken one, and reads only its font, which is the same in both. A
 * text size of 15 gives 22 here.
 */
function Winner({ label, look, room, below }: PillProps) {
  const { ref, size } = useFitted<HTMLDivElement>(label, {
    size: look.fontSize + 7,
    family: look.fontFamily,
  });
  return (
    <div
      ref={ref}
      className="wheel-winner fitted"
      dir="auto"
      style={{ ...size, '--room': `${room}px`, '--below': `${below}px` }}
    >
      🎉 {label}
    </div>
  );
}

/** The wheel in OBS: there for a spin, and gone after its winner was shown. */
export default function WheelOverlay() {
  // Passed as a function, so React creates the sounds once and not on each render.
  const [sounds] = useState(createWheelSounds);
  // Returns `stop` without calling it: React runs it as the cleanup when the page goes.
  useEffect(() => sounds.stop, [sounds]);
  const { spin, start, land } = useShownWheel();
  const section = useOverlay(({ wheel }) => wheel, {
    frames: {
      // `start` comes before the wait, so the wheel doesn't hang on the answer about sound.
      // Without a duration there is no ratchet. `ratchet` gets seconds: 6000 ms become 6.
      async wheelSpin(frame, { overlay }) {
        const ms = start(frame);
        if (ms && overlay.sound && (await isHeardHere(KINDS))) {
          sounds.ratchet(overlay.soundVolume, ms / 1000);
        }
      },
    },
  });
  const page = usePageSize();
  const hasLanded = spin?.phase === 'done';
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each winner, however the settings change.
  useEffect(() => {
    // Runs when `hasLanded` changes, so it must fall back to false between two spins for the
    // second to have its fanfare.
    if (!hasLanded || !section?.overlay.sound) return;
    isHeardHere(KINDS).then(isHeard => {
      if (isHeard) void sounds.fanfare(section.overlay.soundVolume);
    });
  }, [hasLanded]);

  const items = section?.items;
  // `null` outside a preview, which is what keeps the page empty until a spin.
  const resting = useMemo(() => (isPreview && items ? restingWheel(items) : null), [items]);
  // A spin brings its own slices, so editing the entries meanwhile doesn't change the wheel that
  // turns.
  const slices = spin?.slices ?? resting;
  const winner = spin && spin.phase !== 'spinning' ? spin.slices[spin.winnerIndex] : undefined;
  const lang = useCjkLanguage(slices?.map(({ label }) => label).join(' ') ?? '');
  if (!section || !slices) return null;

  const { overlay } = section;
  // In a small source the wheel is as large as leaves room for its winner, and its words as large as ever.
  const size = Math.max(1, Math.min(overlay.size, page.width - 16, page.height - 100));
  // Only the size differs from the saved look. A saved 500 in a source of 400 by 300 becomes
  // min(500, 384, 200) = 200, and the winner's `below` is (300 - 200) / 2 + 6 = 56.
  const look = { ...overlay, size };
  // The turning element is keyed by the spin's id: a new spin mounts a new element, and its
  // animation starts afresh. With the same element, new angles alone wouldn't restart it.
  return (
    <div className="overlay-page wheel-page" style={{ fontFamily: fontStack(look.fontFamily) }} lang={lang}>
      <div className="wheel" data-phase={spin?.phase} style={{ width: look.size }}>
        <svg className="wheel-pointer" viewBox="0 0 28 26" aria-hidden="true">
          <path d="M3 1.5h22a2 2 0 0 1 1.7 3L15.6 24a1.9 1.9 0 0 1-3.2 0L1.3 4.5a2 2 0 0 1 1.7-3Z" />
        </svg>
        <div className="wheel-disc">
          <div
            key={spin?.id}
            className={spin ? 'wheel-turn turns' : 'wheel-turn'}
            onAnimationEnd={land}
            style={
              spin
                ? {
                    '--from': `${spin.from}deg`,
                    '--to': `${spin.to}deg`,
                    animationDuration: `${spin.durationMs}ms`,
                  }
                : undefined
            }
          >
            <WheelDisc slices={slices} look={look} winner={winner && spin?.winnerIndex} rests={!spin} />
          </div>
          <WheelFrame size={look.size} />
          {winner && <WinnerName label={winner.label} look={look} />}
        </div>
        {winner && (
          <Winner
            label={winner.label}
            look={overlay}
            room={Math.min(overlay.size, page.width)}
            below={(page.height - size) / 2 + 6}
          />
        )}
      </div>
    </div>
  );
}
