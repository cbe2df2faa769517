/*
 * Lists the groups of step types with their labels and colors, and looks up a color by the key of
 * its group.
 */
import type { StepGroup } from '#shared/actions/stepTypes.ts';
import { msg, verbatim } from '#shared/msg.ts';
import { PLATFORM_COLORS } from '../../../theme/tokens.ts';

export const STEP_GROUPS: readonly { key: StepGroup; label: string; color: string }[] = [
  { key: 'flow', label: msg('Flow'), color: '#94a3b8' },
  { key: 'vars', label: msg('Vars'), color: '#fbbf24' },
  { key: 'chat', label: msg('Chat'), color: '#22d3ee' },
  { key: 'tts', label: msg('TTS'), color: '#38bdf8' },
  { key: 'obs', label: verbatim('OBS'), color: '#34d399' },
  { key: 'twitch', label: verbatim('Twitch'), color: PLATFORM_COLORS.twitch },
  { key: 'ext', label: msg('External'), color: '#fb7185' },
  { key: 'overlay', label: msg('Overlay'), color: '#f472b6' },
];

/**
 * Undefined for a missing or unknown group, so callers have to cope with having no color.
 */
export const groupColor = (group: string | undefined) => STEP_GROUPS.find(({ key }) => key === group)?.color;
