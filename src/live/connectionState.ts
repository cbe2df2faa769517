/*
 * Turns a connection's state into a tone, a translated word and whether it is active, by way of
 * one table that must name every state.
 */
import type { ConnectionState } from '#shared/records.ts';
import { msg, t } from '../i18n/index.ts';

const OFF = ['neutral', msg('Off')] as const;
const WAITING = ['neutral', msg('Waiting for your stream')] as const;
const STATES = {
  idle: OFF,
  connecting: ['warning', msg('Connecting')],
  connected: ['success', msg('Connected')],
  disconnected: ['neutral', msg('Disconnected')],
  reconnecting: ['warning', msg('Reconnecting')],
  error: ['danger', msg('Error')],
  needs_auth: ['neutral', msg('Not signed in')],
  waiting_for_live: WAITING,
  waiting_for_broadcast: WAITING,
  ended: ['neutral', msg('Stream ended')],
  paused: ['neutral', msg('Paused')],
} as const satisfies Record<ConnectionState, readonly [tone: string, word: string]>;

/**
 * Waiting for a stream doesn't count as active, nor does an error.
 */
const ACTIVE = new Set<ConnectionState>(['connecting', 'connected', 'reconnecting']);

/** How a platform's chat is doing, in a word and a tone, and whether there is something to stop. */
export function connectionState(state: ConnectionState = 'idle') {
  // A state that the table lacks at run time is shown as Off, and isn't active.
  const [tone, word] = STATES[state] ?? OFF;
  return { tone, word: t(word), isActive: ACTIVE.has(state) };
}
