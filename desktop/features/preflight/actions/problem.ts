import type { Translate } from '#shared/platforms/capabilities.ts';
import type { SendingDeps } from '../checks/chatSending.ts';
import type { Engine } from '../checks/speechEngines.ts';
import type { Facts } from '../facts/index.ts';

export interface Problem {
  status: 'fail' | 'warn';
  text: string;
  /** The check that has to be mended first. */
  causedBy?: string;
}

/** "deleted": its channel takes no more messages from it. "nourl": it never had a link. */
export type WebhookState = 'ok' | 'nourl' | 'deleted' | 'error';

/** What triggers and steps are judged by. */
export interface Known extends SendingDeps {
  facts: Facts;
  /** By id; one that couldn't be asked is missing. */
  webhooks: ReadonlyMap<string, WebhookState>;
  /** Why VRChat takes nothing; empty while it does. */
  vrchatOff: string;
  /** Which engine speaks for a step that names this one, or none. */
  engineFor: (choice: string) => Engine;
  t: Translate;
}

export const fail = (text: string, causedBy?: string): Problem => ({
  status: 'fail',
  text,
  ...(causedBy && { causedBy }),
});
export const warn = (text: string): Problem => ({ status: 'warn', text });

/** What it names is known only when the action runs. */
export const holdsToken = (text: string) => text.includes('{');
