/*
 * Draws the icon for a check's status, with its translated word as the accessible name.
 */
import { CircleCheck, CircleX, Info, Lightbulb, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { CheckStatus } from '#shared/contract/preflight.ts';
import { msg, t } from '../../i18n/index.ts';

/**
 * The words pass through t when a sign is drawn, not when this table is built.
 */
const SIGNS: Record<CheckStatus, [sign: LucideIcon, word: string]> = {
  fail: [CircleX, msg('Needs fixing')],
  warn: [TriangleAlert, msg('Warning')],
  tip: [Lightbulb, msg('Suggestion')],
  info: [Info, msg('Note')],
  pass: [CircleCheck, msg('OK')],
};

export function CheckSign({ status }: { status: CheckStatus }) {
  const [Sign, word] = SIGNS[status];
  return <Sign className="preflight-sign" data-status={status} size={16} role="img" aria-label={t(word)} />;
}
