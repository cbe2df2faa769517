/*
 * Works out what keeps a step or a trigger from working, as a text with a button that leads to the
 * mend. Types are tied to services and platforms mainly by their first word, and the first one
 * found unconnected is reported. For a step, a missing connection comes before a missing voice,
 * and that before a ban on stream control; a trigger is checked for connections alone. Null means
 * that no obstacle was found.
 */
import { useContext } from 'react';
import { verbatim } from '#shared/msg.ts';
import { getPlatform } from '#shared/platforms/list.ts';
import type { ActionStep, ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { engineFor } from '#shared/speechCatalog.ts';
import { t } from '../../../i18n/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { useConnected } from '../../../live/useConnected.ts';
import { openTab, tell } from '../../../services/pageEvents.ts';
import { triggerType } from '../sentences.ts';
import { type Services, ServicesContext } from '../services/useServices.ts';

/** What keeps a trigger or a step from working, with the way to mend it. */
export interface Obstacle {
  text: string;
  /** Left out where only the fields of the card mend it. */
  mend?: string;
  onMend?: () => void;
}

/** By the first word of the types that work with them. */
const SERVICES = {
  obs: verbatim('OBS'),
  sb: verbatim('Speaker.bot'),
  discord: verbatim('Discord'),
  vrchat: verbatim('VRChat'),
  hue: verbatim('Philips Hue'),
};
type Service = keyof typeof SERVICES;
const isService = (word: string): word is Service => Object.hasOwn(SERVICES, word);

const unconnected = (name: string, onMend: () => void): Obstacle => ({
  text: t("{name} isn't connected, so this does nothing yet.", { name }),
  mend: t('Connect {name}', { name }),
  onMend,
});

type Connections = Pick<Services, 'ready' | 'show'>;

/** `words`: the services and platforms without which it doesn't work. */
function unconnectedOf(
  words: readonly string[],
  { ready, show }: Connections,
  connected: readonly string[],
): Obstacle | null {
  // The order of the words decides which obstacle is told when several apply. A word that is
  // neither a service nor a platform is passed over.
  for (const word of words) {
    // Only a plain false counts. A service whose state isn't known raises no obstacle.
    if (isService(word) && ready[word] === false) return unconnected(SERVICES[word], () => show(word));
    const platform = getPlatform(word);
    if (platform && !connected.includes(word)) {
      return unconnected(platform.label, () => tell('sendaro:open-connections', { platform: word }));
    }
  }
  return null;
}

/**
 * 'obs_vertical_scene' gives 'obs', and a type without an underscore gives itself. split always
 * returns at least one item here, hence the `!`.
 */
const firstWord = (type: string) => type.split('_', 1)[0]!;

/** Whether actions may start or end the stream is the streamer's choice. */
function useForbidden({ type, mode }: ActionStep): Obstacle | null {
  // Both hooks run before the type is looked at, because React needs the same hooks in the same
  // order on every render.
  const { show } = useContext(ServicesContext);
  const { allowStartFromActions, allowStopFromActions } = useSetting('obsControl');
  if (type !== 'obs_stream') return null;
  const text =
    mode === 'stop' && !allowStopFromActions
      ? t("Actions aren't allowed to end your stream.")
      : mode === 'start' && !allowStartFromActions
        ? t("Actions aren't allowed to start your stream.")
        : '';
  return text ? { text, mend: t('Change that'), onMend: () => show('obs') } : null;
}

function useVoiceless({ type, engine }: ActionStep): Obstacle | null {
  const isVoiceless = useLive(
    'settings',
    settings => engineFor(toText(engine), settings) === 'native' && settings.nativeTts.aliases.length === 0,
  );
  // Checked only after useLive, which may not be skipped for other types.
  if (type !== 'speak' || !isVoiceless) return null;
  return {
    text: t('No voice is set up yet, so nothing is spoken.'),
    mend: t('Set up a voice'),
    onMend: () => openTab('ttsVoices'),
  };
}

/**
 * Two types don't follow their first word: shield_mode belongs to Twitch, and speak needs
 * Speaker.bot only if that engine is set on the step itself. Any other speak step gives 'speak',
 * which is no key of SERVICES.
 */
function worksWith({ type, engine }: ActionStep) {
  if (type === 'shield_mode') return 'twitch';
  return type === 'speak' && engine === 'speakerbot' ? 'sb' : firstWord(type);
}

export function useStepObstacle(step: ActionStep): Obstacle | null {
  const missing = unconnectedOf([worksWith(step)], useContext(ServicesContext), useConnected());
  const voiceless = useVoiceless(step);
  const forbidden = useForbidden(step);
  return missing ?? voiceless ?? forbidden;
}

/** A trigger of several platforms waits for any of them. */
export function triggerObstacle(
  { type, params }: ActionTrigger,
  services: Connections,
  connected: readonly string[],
): Obstacle | null {
  const { platforms = [] } = triggerType(type) ?? {};
  const service = firstWord(type);
  // A chat trigger also names its platform in its params; lower case makes it comparable with the
  // platform ids.
  const chat = service === 'chat' ? toText(params.platform).toLowerCase() : '';
  return unconnectedOf([service, chat, ...(platforms.length === 1 ? platforms : [])], services, connected);
}
export const useTriggerObstacle = (trigger: ActionTrigger) =>
  triggerObstacle(trigger, useContext(ServicesContext), useConnected());
