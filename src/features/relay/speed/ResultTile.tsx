/*
 * Shows one figure with its label and unit, and below them a note whose tone goes to the
 * stylesheet as `data-tone`.
 */
import './speed.css';
import type { Wording } from '../wording/tone.ts';

interface ResultTileProps {
  label: string;
  value: string;
  unit: string;
  note?: Wording | null;
}

export const ResultTile = ({ label, value, unit, note }: ResultTileProps) => (
  <div className="speed-tile">
    <span className="sd-hint">{label}</span>
    <p>
      <b>{value}</b> {unit}
    </p>
    {note && (
      <span className="relay-tone" data-tone={note.tone}>
        {note.text}
      </span>
    )}
  </div>
);
