import type { Settings } from '#shared/settings/index.ts';
import type { AlertItem } from '../values.ts';
import { overlayFilter } from './filters.ts';

/** Alerts that are on screen now, for looks that show them above the chat. */
export function alertsOnScreen(alerts: readonly AlertItem[], settings: Settings, now: number): AlertItem[] {
  const { showAlerts, eventDisplayMode } = settings;
  if (!showAlerts || !['overlay', 'both'].includes(eventDisplayMode)) return [];
  const isSeen = overlayFilter(settings, null);
  return alerts.filter(alert => now - alert.seenAt < alertDuration(settings) && isSeen(alert));
}

const alertDuration = (settings: Settings) => settings.alertDuration || 5000;
