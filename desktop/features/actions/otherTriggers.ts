import type { TtsQueueItem } from '#shared/contract/speech.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { isText, own, toText } from '#shared/settings/rules.ts';
import type { SpeechMoment } from '../../hub/index.ts';
import { sameSecret } from '../../lib/sameSecret.ts';
import type { Fire } from './firing.ts';
import type { Happening } from './run.ts';
import type { Saved } from './saved.ts';

interface Deps {
  saved: Pick<Saved, 'triggersOf' | 'isOn'>;
  fire: Fire;
}

const param = ({ params }: ActionTrigger, name: string) => toText(own(params, name)).trim();

/** What starts actions without chat or an event. */
export function createOtherTriggers({ saved, fire }: Deps) {
  const find = (type: string, fits: (trigger: ActionTrigger) => boolean) =>
    saved.triggersOf(type).filter(({ trigger }) => fits(trigger));
  /** An action has at most one of these answer a call. */
  const firstOfEach = (found: ReturnType<typeof find>) =>
    found.filter(({ action }, index) => found[index - 1]?.action !== action);
  const count = (found: ReturnType<typeof find>, message: Happening, reason: string) =>
    found.filter(one => fire({ ...one, message, reason })).length;

  return {
    /** Speech begins or has ended. Answers how many actions ran, as all of these do. */
    processTtsSpeechEvent(
      type: SpeechMoment,
      { id, alias, engine, voice, platform, user, text }: TtsQueueItem,
    ) {
      const isVoice = (trigger: ActionTrigger) =>
        ['', alias.toLowerCase()].includes(param(trigger, 'alias').toLowerCase());
      const tts = { alias, engine, voice, id };
      const message = { kind: 'event', type, platform: platform || 'native', user, text, tts };
      return count(find(type, isVoice), message, type);
    },

    /** Null where no trigger knows this slug together with this secret. */
    processWebhookIn(given: string, body: unknown, secret: unknown): number | null {
      const slug = given.trim().toLowerCase();
      const called = find(
        'webhook_in',
        trigger =>
          slug !== '' &&
          param(trigger, 'slug').toLowerCase() === slug &&
          sameSecret(secret, toText(own(trigger.params, 'secret'))),
      );
      if (called.length === 0) return null;
      const message = {
        kind: 'webhook',
        platform: 'webhook',
        user: toText(own(body, 'user')),
        text: isText(body) ? body : JSON.stringify(body ?? {}),
        webhook: body,
      };
      return count(firstOfEach(called), message, 'webhook_in');
    },

    /** One for each trigger. None while actions are off: the keys are free for other programs. */
    getHotkeyBindings: () =>
      find('hotkey', trigger => saved.isOn() && param(trigger, 'accelerator') !== '').map(
        ({ action, trigger }) => ({ accelerator: param(trigger, 'accelerator'), actionId: action.id }),
      ),
    processHotkey(accelerator: string) {
      const pressed = find('hotkey', trigger => param(trigger, 'accelerator') === accelerator.trim());
      const message = { kind: 'event', type: 'hotkey', platform: 'hotkey', user: '' };
      return count(accelerator.trim() ? firstOfEach(pressed) : [], message, 'hotkey');
    },
  };
}
