import type { Words } from '#shared/amountWords.ts';
import type { Call } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { rolesOf } from '#shared/roles.ts';
import { MOST_VIEWERS, type VoiceAlias } from '#shared/settings/nativeTts.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { inAnswer } from '../../lib/viewersWords.ts';
import { canBeLogin } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import { getDefault, isSwitchedOff, nameWithVoice, resolve, voiceKeyOf } from './alias.ts';
import type { SpeechQueue } from './queue.ts';

const MOST_LISTED = 30;

interface Deps {
  store: Pick<Store, 'settings' | 'updateSettings'>;
  queue: Pick<SpeechQueue, 'current' | 'skip' | 'size' | 'stop'>;
  broadcast: Broadcast;
  viewerWords: Pick<Words, 't'>;
}

type Name = 'skip' | 'stop' | 'voices' | 'voice';

const nameOf = (alias: VoiceAlias | undefined) => alias?.name || '?';

/** Lets viewers choose their voice from chat, and moderators silence all of them. */
export function createSpeechCommands({ store, queue, broadcast, viewerWords: { t } }: Deps) {
  const speech = () => store.settings.nativeTts;
  const triggerOf = (name: Name) => toText(own(own(speech().commands, name), 'trigger'));

  /** Those that viewers may choose. One whose engine is off would silence them. */
  const voices = () =>
    speech().aliases.filter(
      ({ id, engine }) => !speech().ignoredAliasIds.includes(id) && !isSwitchedOff(speech(), engine),
    );

  /** Once there is no room, the viewer who chose first uses the default voice again. */
  function keepChoice(viewer: string, aliasId: string) {
    const { userVoices, lockedVoices } = speech();
    const others = Object.entries(userVoices).filter(([name]) => name !== viewer);
    const oldest = others.findIndex(([name]) => !lockedVoices.includes(name));
    if (others.length >= MOST_VIEWERS) others.splice(oldest, 1);
    store.updateSettings({ nativeTts: { userVoices: Object.fromEntries([...others, [viewer, aliasId]]) } });
  }

  function voice(user: string, wanted: string, message: ShownMessage): string {
    const { aliases, userVoices, lockedVoices } = speech();
    if (aliases.length === 0) return t('No voices configured.');
    const known = nameWithVoice(speech(), message);
    const choice = toText(own(userVoices, known ?? ''));
    if (known && lockedVoices.includes(known)) {
      return t('@{user} the streamer chose your voice: {voice}.', {
        user,
        voice: nameOf(resolve(aliases, choice)),
      });
    }
    if (!wanted) {
      const command = triggerOf('voice');
      const mine = resolve(voices(), choice);
      if (mine) {
        return t('@{user} your voice is {voice}. Pick another with {command} <name>.', {
          user,
          voice: nameOf(mine),
          command,
        });
      }
      const usual = getDefault({ ...speech(), aliases: voices() });
      return t('@{user} you use the default voice ({voice}). Pick yours with {command} <name>.', {
        user,
        voice: nameOf(usual),
        command,
      });
    }
    const chosen = resolve(voices(), wanted);
    if (!chosen) {
      const command = triggerOf('voices');
      return canBeLogin(wanted)
        ? t('@{user} voice "{voice}" not found. Try {command}.', { user, voice: wanted, command })
        : t('@{user} that voice was not found. Try {command}.', { user, command });
    }
    keepChoice(voiceKeyOf(message), chosen.id);
    broadcast('tts:userVoiceSet', { user: user.toLowerCase(), alias: chosen.id, aliasName: nameOf(chosen) });
    return t('@{user} voice set to {voice}.', { user, voice: nameOf(chosen) });
  }

  const run: Record<Name, (user: string, argument: string, message: ShownMessage) => string> = {
    skip() {
      const playing = queue.current();
      if (!playing) return t('Nothing speaking.');
      queue.skip();
      return t('Skipped {user}.', { user: playing.user || t('anonymous') });
    },
    stop() {
      const held = queue.size();
      queue.stop();
      return t('TTS queue cleared ({count}).', { count: held });
    },
    voices() {
      if (speech().aliases.length === 0) return t('No voices configured.');
      const names = voices()
        .slice(0, MOST_LISTED)
        .flatMap(({ name }) => name || []);
      return names.length ? t('Voices: {voices}', { voices: names.join(', ') }) : t('No voices available.');
    },
    voice,
  };

  /** The first of the `calls` is meant. `skipsSong`: song requests answer to this line too. */
  return function processMessage(
    message: ShownMessage,
    [call]: readonly Call[],
    skipsSong: boolean,
  ): { handled: boolean; reply?: string; others?: readonly string[] } {
    const name = call?.command.id as Name;
    if (!call || (name === 'skip' && skipsSong && !queue.current())) return { handled: false };
    // The redemption itself has been answered: a second voice would be skipped.
    if (message.isRedemptionEcho) return { handled: true };
    const modsOnly = name === 'stop' || own(own(speech().commands, name), 'modsOnly');
    if (modsOnly && !rolesOf(message).moderator) return { handled: true };
    // Somebody else's name, which may be any words.
    const others = name === 'skip' ? [toText(queue.current()?.user)] : [];
    const user = toText(message.user).trim();
    return { handled: true, reply: inAnswer(run[name](user, call.argument, message), user), others };
  };
}
