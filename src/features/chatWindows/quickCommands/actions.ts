/*
 * Says for each quick command what its tile reads, when it is lit and what a press does. Layouts
 * hold only the ids and own looks of tiles; the behaviour is looked up here by id. State comes in
 * through the context, from the settings for most toggles and from chatModes for the Twitch chat
 * modes. A press either changes a setting and waits for it to be saved, or asks the server, and
 * run resolves to the outcome.
 */
import type { TwitchChatModes } from '#shared/contract/twitch.ts';
import type { Settings } from '#shared/settings/index.ts';
import { ttsEnabledAny, turnAllTts } from '#shared/speechCatalog.ts';
import { sendTest } from '../../../components/testMode/index.ts';
import { msg } from '../../../i18n/index.ts';
import type { AppWindow } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { STATUS_COLORS } from '../../../theme/tokens.ts';
import { type ChatModes, toggleTwitchChatMode } from './chatModes.ts';
import { readAllFor, ttsAudienceOf } from './readAloud.ts';

/** What a tile shows its state by, and acts on. */
export interface TileContext {
  settings: Pick<Settings, 'tts' | 'music' | 'productionMode' | 'censor'>;
  /**
   * Settings are changed through the page, and saved() is asked after the change, so that run
   * resolves to the result of that save.
   */
  page: Pick<AppWindow, 'updateSetting' | 'updateNestedSetting' | 'saved'>;
  chatModes: ChatModes;
  /**
   * Takes a function of the modes and not new modes, so that a late answer for one mode doesn't
   * undo a change made to another in the meantime.
   */
  setChatModes: (next: (modes: ChatModes) => ChatModes) => void;
}

/** A text may depend on whether the tile is lit. */
type Words = string | readonly [off: string, on: string];

export interface QuickAction {
  icon: Words;
  label: Words;
  tooltip: Words;
  /**
   * Left out by actions that have no state, such as skip-track.
   */
  isOn?: (context: TileContext) => boolean;
  /** Off, and on. */
  colors?: readonly [string, string];
  /**
   * Set on the two actions that wipe a chat, tw-clear and clear-chat.
   */
  isDangerous?: true;
  /** False or null when it failed, of which the streamer has been told. */
  run: (context: TileContext) => Promise<unknown>;
}

/**
 * The audience tiles work as a choice of one: each writes its audience to every platform, which
 * puts out the tile that was lit before. Pressing a lit tile writes the same audience again and
 * doesn't turn it off.
 */
const readFor = (audience: string, icon: string, label: string, tooltip: string): QuickAction => ({
  icon,
  label,
  tooltip,
  // With platforms on different audiences ttsAudienceOf gives "mixed", which is the audience of no
  // tile, so none of them is lit.
  isOn: ({ settings }) => ttsAudienceOf(settings.tts) === audience,
  run({ page }) {
    page.updateSetting('tts', tts => readAllFor(tts, audience));
    return page.saved();
  },
});

/**
 * Makes a toggle for one Twitch chat mode. The modes function turns the wanted state into the body
 * of the request, so on => ({ emote_mode: on }) sends emote_mode true when the tile was unlit.
 */
const chatMode = (
  mode: keyof ChatModes,
  icon: string,
  label: string,
  tooltip: Words,
  modes: (on: boolean) => TwitchChatModes,
): QuickAction => ({
  icon,
  label,
  tooltip,
  isOn: ({ chatModes }) => chatModes[mode],
  async run({ chatModes, setChatModes }) {
    // toggleTwitchChatMode catches the refusal to put the tile out and resolves all the same. The
    // answer is therefore kept out here, or run could not tell a failure from a success.
    let answer: unknown;
    await toggleTwitchChatMode(mode, {
      chatModes,
      setChatModes,
      async send(on) {
        answer = await apiPostWithToast('POST /api/twitch/chat/settings', { body: modes(on) });
        // A falsy answer has to become a rejection, because that alone makes the toggle take its
        // early lighting back.
        if (!answer) throw new Error('refused');
      },
    });
    return answer;
  },
});

/**
 * Has no isOn: the tile asks for a new connection and shows nothing of the present one.
 */
const reconnect = (platform: string, label: string, tooltip: string): QuickAction => ({
  icon: '↻',
  label,
  tooltip,
  run: () =>
    apiPostWithToast('POST /api/connect/:platform', { params: { platform }, body: { action: 'reconnect' } }),
});

/** Every tile, by the id that layouts name it by. */
export const QUICK_ACTIONS: Readonly<Record<string, QuickAction>> = {
  'aud-everyone': readFor('everyone', '🌐', msg('ALL'), msg('TTS audience: Everyone')),
  'aud-followers': readFor('followers', '❤', msg('FOLW'), msg('TTS audience: Followers+')),
  'aud-subs': readFor(
    'subscribers',
    '★',
    msg('SUBS'),
    msg('TTS audience: Subscribers (Twitch subs / TikTok LIVE Subscription)'),
  ),
  'tts-toggle': {
    icon: '🎙',
    label: msg('TTS'),
    tooltip: [msg('TTS is OFF: click to enable'), msg('TTS is ON: click to disable')],
    isOn: ({ settings }) => ttsEnabledAny(settings.tts),
    run({ page }) {
      // The new state is worked out from the tts given to the updater and not from the one the
      // tile was drawn with. As soon as one platform is on the press turns all off, so from a
      // mixture it takes two presses to have all on.
      page.updateSetting('tts', tts => turnAllTts(tts, !ttsEnabledAny(tts)));
      return page.saved();
    },
  },
  'censor-toggle': {
    icon: '🛡',
    label: msg('CENSOR'),
    tooltip: [msg('Censor module OFF: click to enable'), msg('Censor module ON: click to disable')],
    isOn: ({ settings }) => settings.censor.enabled,
    run({ page, settings }) {
      // The opposite of what the tile was drawn with, so two presses from the same draw both write
      // the same value.
      page.updateNestedSetting('censor', 'enabled', !settings.censor.enabled);
      return page.saved();
    },
  },
  'songs-toggle': {
    icon: '♬',
    label: msg('SONGS'),
    tooltip: [msg('Song requests OFF'), msg('Song requests ON')],
    isOn: ({ settings }) => settings.music.enabled,
    run({ page, settings }) {
      page.updateNestedSetting('music', 'enabled', !settings.music.enabled);
      return page.saved();
    },
  },
  'skip-track': {
    icon: '⏭',
    label: msg('SKIP'),
    tooltip: msg('Skip the current track'),
    run: () => apiPostWithToast('POST /api/music/skip'),
  },
  'prod-toggle': {
    icon: ['🔓', '🔒'],
    label: [msg('TESTS'), msg('LOCKED')],
    tooltip: [msg('Test mode'), msg('Tests locked')],
    // Lit means locked: with productionMode on the tile shows the second of each pair, 🔒, "LOCKED"
    // and successDim.
    isOn: ({ settings }) => settings.productionMode,
    colors: [STATUS_COLORS.warning, STATUS_COLORS.successDim],
    run({ page, settings }) {
      page.updateSetting('productionMode', !settings.productionMode);
      return page.saved();
    },
  },
  test: {
    icon: '⚡',
    label: msg('TEST'),
    tooltip: msg('Fire a random test alert'),
    // Hands the lock on as live and leaves it to sendTest what to do about it.
    run: ({ settings }) => sendTest({ path: '/api/simulate/alert', live: settings.productionMode }),
  },
  'tw-clear': {
    icon: '🧹',
    label: msg('WIPE'),
    tooltip: msg("Clear Twitch chat (deletes everyone's messages)"),
    isDangerous: true,
    run: () => apiPostWithToast('POST /api/twitch/chat/clear'),
  },
  'tw-slow': chatMode(
    'slow',
    '🐢',
    msg('SLOW'),
    [msg('Slow mode OFF: click to enable (10s)'), msg('Slow mode ON: click to disable')],
    on => ({ slow_mode: on, slow_mode_wait_time: 10 }),
  ),
  'tw-emote': chatMode(
    'emote',
    '😀',
    msg('EMOTE'),
    [msg('Emote-only OFF'), msg('Emote-only ON: click to disable')],
    on => ({ emote_mode: on }),
  ),
  'tw-follower': chatMode(
    'follower',
    '❤',
    msg('FOLW'),
    [msg('Followers-only OFF'), msg('Followers-only ON')],
    on => ({ follower_mode: on }),
  ),
  'tw-sub': chatMode('sub', '★', msg('SUBS'), [msg('Subs-only OFF'), msg('Subs-only ON')], on => ({
    subscriber_mode: on,
  })),
  'tt-recon': reconnect('tiktok', msg('TT-CON'), msg('Reconnect to TikTok LIVE')),
  'kick-recon': reconnect('kick', msg('KICK'), msg('Reconnect to Kick')),
  'tt-reset': {
    icon: '⟲',
    label: msg('TT-RST'),
    tooltip: msg('Reset TikTok session stats (likes + viewers)'),
    run: () => apiPostWithToast('POST /api/tiktok/stats/reset'),
  },
  'vr-win': {
    icon: '📺',
    label: msg('VR-WIN'),
    tooltip: msg('Open the VR overlay desktop window'),
    run: () => apiPostWithToast('POST /api/vr/open', { body: { clickThrough: true } }),
  },
  'vr-dash': {
    icon: '📋',
    label: msg('VR-DSH'),
    tooltip: msg('Open the VR dashboard window'),
    run: () => apiPostWithToast('POST /api/vrdashboard/open'),
  },
  docks: {
    icon: '🪟',
    label: msg('DOCKS'),
    tooltip: msg('Open the docks window (chat / alerts / now-playing widgets)'),
    run: () => apiPostWithToast('POST /api/docks/open'),
  },
  'clear-chat': {
    icon: '✕',
    label: msg('CLEAR'),
    tooltip: msg('Clear local chat overlay'),
    isDangerous: true,
    run: () => apiPostWithToast('POST /api/chat/clear'),
  },
};

/**
 * A plain string serves both states. In a pair, off is at 0 and on at 1, so the label of
 * prod-toggle is "TESTS" for false and "LOCKED" for true.
 */
export const wordsFor = (words: Words, isOn: boolean) =>
  typeof words === 'string' ? words : words[isOn ? 1 : 0];
