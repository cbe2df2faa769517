import type { PlatformId } from '#shared/platforms/ids.ts';
import { sentences } from '#shared/sentences.ts';
import type { Settings } from '#shared/settings/index.ts';
import { READ_ALOUD_PLATFORMS, SPEECH_SERVICES, ttsEngineOf } from '#shared/speechCatalog.ts';
import { type Lack, type Standing, standsOff, standsOn, whoFeeds } from '../../components/page/index.ts';
import { t } from '../../i18n/index.ts';
import { openTab } from '../../services/pageEvents.ts';
import { enabledChats } from './audience/audiences.ts';
import { summaryOf } from './audience/summary.ts';
import { whySilent } from './voices/whySilent.ts';

type Speaking = Pick<Settings, 'tts' | 'ttsEngine' | 'nativeTts' | 'ttsmonster' | 'speakerBot'>;

/** None to where the streamer already is: the button would do nothing. */
const wayTo = (to: string, label: string, tab: string) =>
  to === tab ? undefined : { label, go: () => openTab(to) };

/** The streamer's own voice that says most of chat, where the app speaks itself. */
function defaultVoice({ nativeTts }: Speaking) {
  const { aliases, defaultAliasId } = nativeTts;
  return aliases.find(({ id }) => id === defaultAliasId) ?? aliases[0];
}

/** Why the app's own speech says nothing; null while it speaks, or another service does. */
export function voiceLack(
  settings: Speaking,
  lost: readonly string[],
  takeFreeVoice: () => void,
  tab: string,
): Lack | null {
  if (ttsEngineOf(settings) !== 'native') return null;
  const voice = defaultVoice(settings);
  if (!voice) {
    return {
      says: t('No voice is set up yet, so nothing is spoken.'),
      way: { label: t('Use a free voice'), go: takeFreeVoice },
    };
  }
  const advice = whySilent(voice, settings.nativeTts, lost)?.[1];
  return advice
    ? {
        says: sentences([t("Your default voice can't speak."), advice]),
        way: wayTo('ttsVoices', t('Go to Voices'), tab),
      }
    : null;
}

/** Whoever else was chosen to speak, and can't. */
function serviceLack({ settings, speakerBot: state, tab }: Facts): Lack | null {
  const engine = ttsEngineOf(settings);
  const { ttsmonster, speakerBot } = settings;
  const isReady = {
    native: true,
    talkmodachi: true,
    ttsmonster: Boolean(ttsmonster.apiKey && ttsmonster.voiceId),
    speakerbot: speakerBot.enabled,
  }[engine];
  const isUnreached = engine === 'speakerbot' && state === 'unreached';
  if (isReady && !isUnreached) return null;
  const service = t(SPEECH_SERVICES[engine]);
  return {
    says: isReady
      ? t("Sendaro can't reach {service}, so nothing is spoken.", { service })
      : t("{service} isn't set up yet, so nothing is spoken.", { service }),
    way: wayTo('ttsEngine', t('Set it up'), tab),
  };
}

interface Facts {
  /** The page that shows it. */
  tab: string;
  settings: Speaking;
  connected: readonly PlatformId[];
  /** Of the app's own voice. */
  voice: Lack | null;
  speakerBot: 'ok' | 'unreached' | 'down';
  /** Of the page that plays it on stream. */
  source: Lack | null;
}

/** Whether chat is read out now, and whose. */
export function speechStanding(facts: Facts): Standing {
  const { settings, connected, voice, speakerBot, source } = facts;
  const summary = summaryOf(settings);
  if (!summary) return standsOff(t('Nothing is read out yet.'));
  const chats = Object.fromEntries(enabledChats(settings.tts).map(chat => [chat, true]));
  const whoCanChat = whoFeeds(
    chats,
    connected.filter(chat => READ_ALOUD_PLATFORMS.includes(chat)),
    others => ({
      says: t("Chat on {platforms} isn't read out yet.", { platforms: others }),
      way: wayTo('ttsAudience', t('Go to Who gets read'), facts.tab),
    }),
  ).lacks;
  const silent = [...whoCanChat, voice, serviceLack(facts)].filter(lack => lack !== null);
  const lacks = source ? [...silent, source] : silent;
  return silent.length > 0 || speakerBot === 'down'
    ? { tone: 'warning', says: t("Chat isn't read out right now."), lacks }
    : standsOn(summary, lacks);
}
