/*
 * Draws whichever alert the engine hands over through `draw`, and nothing between two alerts. In
 * the preview the gap is filled by a sample event, dressed by the settings that arrive through
 * `onBox`. The effect starts the engine and returns what ends it, so a change of `combined` ends
 * the old engine before a new one starts.
 */
import { useEffect, useState } from 'react';
import { type AlertBox as Box, lookFor } from '#shared/alertRules.ts';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { isPreview } from '../../../overlay/useOverlay.ts';
import { AlertCard } from './AlertCard.tsx';
import { startAlertBox } from './engine.ts';
import type { Card } from './oneAtATime.ts';
import { followSample, SAMPLE_EVENT } from './sample.ts';

const CORNERS = ['top-left', 'top-right', 'bottom-left', 'bottom-right'];

/** The alerts of a page. `combined`: custom scenes play on it too. */
export function AlertBox({ combined = false }: { combined?: boolean }) {
  const [alert, draw] = useState<Card | null>(null);
  const [box, onBox] = useState<Box | null>(null);
  const [sample, setSample] = useState(SAMPLE_EVENT);
  useEffect(() => startAlertBox({ isCombined: combined, draw, onBox }), [combined]);
  useEffect(() => (isPreview ? followSample(setSample) : undefined), []);
  // The sample takes id 0, which no real card has: the presenter counts from 1. The key therefore
  // changes when a real alert comes, and its card mounts anew.
  const card =
    alert ??
    (isPreview && box ? { id: 0, event: sample, look: lookFor(box, sample), isExiting: false } : null);
  if (!card) return null;
  const { position, edgeX, edgeY, width } = card.look;
  return (
    <div
      className="alert-place"
      data-corner={CORNERS.includes(position) ? position : undefined}
      style={{ '--edge-x': `${edgeX}px`, '--edge-y': `${edgeY}px`, '--width': `${width}px` }}
    >
      <AlertCard key={card.id} card={card} />
      <SampleTag show={!alert} />
    </div>
  );
}
