/*
 * Turns the diagnostics facts into plain text, one topic a line, for pasting into a support
 * request. The engine names come from a function that the diagnostics card uses as well, so both
 * show the same ones.
 */
import type { Diagnostics } from '#shared/contract/backup.ts';
import { platformLabel } from '#shared/platforms/list.ts';

/** What the app runs on, such as "Electron 45.8.3" and "Chrome 151.0.1". */
export function engines({ runtime: { electron, chrome, node } }: Diagnostics) {
  // A missing version leaves a falsy entry, which the filter drops. Node is named only when
  // neither of the two is known.
  const known = [electron && `Electron ${electron}`, chrome && `Chrome ${chrome}`].filter(Boolean);
  return known.length > 0 ? known : [`Node ${node}`];
}

/**
 * A platform that is switched off and has no sign-in reads as its label followed by "off (not
 * signed in)".
 */
function platformLine({ id, enabled, state, authed }: Diagnostics['platforms'][number]) {
  return `${platformLabel(id)} ${enabled ? state : 'off'}${authed ? '' : ' (not signed in)'}`;
}

/** For a support request: always in English, whoever sends it. */
export function diagnosticsSummary(facts: Diagnostics | null) {
  if (!facts) return '';
  const { app, runtime, platforms, obs, session, counts, logs, backups } = facts;
  const { os, uptimeMin, memoryMB } = runtime;
  const { actions, goals, timers, chatProfiles } = counts;
  // Sizes are in units of 1024 × 1024 bytes: 1572864 bytes come out as "1.5 MB".
  return [
    `Sendaro ${app.version || '?'}${app.packaged ? '' : ' (source run)'}${app.sandbox ? ' (sandbox)' : ''}`,
    `System: ${[os || '?', ...engines(facts)].join(' | ')}`,
    `Running ${uptimeMin} min, ${memoryMB} MB`,
    `Platforms: ${platforms.map(platformLine).join('; ')}`,
    `OBS: ${obs.connected ? 'connected' : 'not connected'}${obs.streaming ? ', streaming' : ''}`,
    `Stream session: ${session.active ? 'in progress' : 'none'}`,
    `Set up: ${actions} actions, ${goals} goals, ${timers} timers, ${chatProfiles} chat profiles`,
    `Logs: ${logs.files} files, ${(logs.bytes / 1024 ** 2).toFixed(1)} MB | Automatic backups: ${backups.files}`,
  ].join('\n');
}
