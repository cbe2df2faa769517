/*
 * Shows a value as it is, or masked with an eye-off icon while streamer mode is hiding details.
 */
import './private.css';
import { EyeOff } from 'lucide-react';
import { t } from '../../i18n/index.ts';
import type { Detail } from './masks.ts';
import { useMask, useStreamerMode } from './useStreamerMode.ts';

/** A private detail, with a sign while streamer mode hides it. */
export function Private({ detail, value }: { detail: Detail; value: string }) {
  const { hidden } = useStreamerMode();
  const mask = useMask(detail);
  // Comes after both hooks, since React needs them called in the same order on every render.
  if (!hidden) return value;
  const why = t('Hidden by streamer mode');
  return (
    <span className="privacy-masked" title={why}>
      {mask(value)}
      <EyeOff size="1em" opacity={0.7} role="img" aria-label={why} />
    </span>
  );
}
