import { msg } from '#shared/msg.ts';
import { TRANSLATED_LANGUAGES } from '../../i18n/index.ts';
import type { IconKey } from './icons.ts';

/** One page of the main window. */
export interface ModuleTab {
  key: string;
  icon: IconKey;
  label: string;
  /** A shorter name for the narrow rail. */
  railLabel?: string;
  /** The page stands beside the live preview, which is this wide, or as wide as there is room. */
  stage?: number | 'fit';
  /** More words that find it, and its sign in the search where that isn't the one of its entry. */
  keywords?: string;
  searchIcon?: IconKey;
}

export interface Tutorial {
  /** The last part of its address. */
  page: string;
  title: string;
}

/** One entry of the page list: a page, or a few that belong together. */
export interface NavItem extends ModuleTab {
  /** A heading that neighbours share. */
  group?: string;
  /** In their order; the first is where the entry leads. Without it the entry is its own page. */
  tabs?: readonly ModuleTab[];
  /** The tutorial on the service's website that shows how it's done. */
  tutorial?: Tutorial;
  /** Does something and leaves the page as it is. */
  action?: true;
  /** Opens something outside the window. */
  external?: true;
}

export interface NavSection {
  key: string;
  icon: IconKey;
  label: string;
  railLabel?: string;
  /** Stands at the foot of the rail. */
  dock?: 'bottom';
  items: readonly NavItem[];
}

const chatTab = (key: string, icon: IconKey, label: string, keywords: string): ModuleTab => ({
  key,
  icon,
  label,
  keywords,
  stage: 'fit',
});

const CHAT_OVERLAY_TABS: readonly ModuleTab[] = [
  chatTab('appearance', 'palette', msg('Look'), 'style theme colors bubble preset'),
  chatTab('layout', 'layout', msg('Layout'), 'position size scale spacing avatar badges'),
  chatTab('type', 'type', msg('Type'), 'font text size'),
  chatTab('animation', 'motion', msg('Animation'), 'motion fade entrance exit'),
  chatTab('events', 'activity', msg('Events'), 'alerts follows subs gifts raids joins redeems platforms'),
  chatTab('keywords', 'words', msg('Words'), 'highlight translation language'),
  chatTab('sounds', 'sound', msg('Sounds'), 'chime beep volume audio'),
  { ...chatTab('censor', 'shield', msg('Censor'), 'swear profanity filter bad words'), searchIcon: 'shield' },
];

const ALERT_TABS: readonly ModuleTab[] = [
  {
    key: 'alertBox',
    icon: 'alert',
    label: msg('Alert Box'),
    railLabel: msg('Alerts'),
    keywords: 'follow sub gift raid tip cheer sound video rules',
    stage: 600,
  },
  {
    key: 'customScenes',
    icon: 'scene',
    label: msg('Scene Editor'),
    railLabel: msg('Scenes'),
    keywords: 'custom scenes layers text emoji picture avatar animation canvas',
  },
];

const LIKES_TABS: readonly ModuleTab[] = [
  {
    key: 'likesStyle',
    icon: 'palette',
    label: msg('Style'),
    keywords: 'tiktok hearts color size avatar',
    stage: 'fit',
  },
  {
    key: 'likesBehavior',
    icon: 'motion',
    label: msg('Motion'),
    keywords: 'tiktok hearts speed drift',
    stage: 'fit',
  },
  {
    key: 'tiktokJoins',
    icon: 'community',
    label: msg('Joins'),
    keywords: 'tiktok viewers joined cards',
    stage: 420,
  },
];

const carouselTab = (key: string, icon: IconKey, label: string, keywords: string): ModuleTab => ({
  key,
  icon,
  label,
  keywords,
  stage: 720,
});
const CAROUSEL_TABS: readonly ModuleTab[] = [
  carouselTab(
    'carrouselContent',
    'words',
    msg('Tips [carousel]'),
    'rotating info cards text picture condition',
  ),
  carouselTab('carrouselLayout', 'layout', msg('Layout'), 'position edge align'),
  carouselTab('carrouselStyle', 'palette', msg('Style'), 'pill color font padding shadow'),
  carouselTab('carrouselMotion', 'motion', msg('Motion'), 'timing animation speed'),
];

const speechTab = (
  key: string,
  icon: IconKey,
  label: string,
  keywords: string,
  railLabel?: string,
): ModuleTab => ({
  key,
  icon,
  searchIcon: 'mic',
  label,
  railLabel,
  keywords: `read aloud speech voice ${keywords}`,
});

const SPEECH_TABS: readonly ModuleTab[] = [
  speechTab('ttsEngine', 'sound', msg('Engine'), 'microsoft elevenlabs azure monster speaker.bot output'),
  speechTab('ttsVoices', 'mic', msg('Voices'), 'alias queue skip stop'),
  speechTab('ttsAudience', 'community', msg('Who gets read'), 'followers subs mute block links', msg('Who')),
  speechTab('ttsBehavior', 'scroll', msg('Behavior'), 'queue commands !skip !voice'),
  speechTab('ttsExternal', 'gamepad', msg('Stream Deck & API'), 'remote control websocket', msg('Deck')),
  { ...speechTab('ttsPill', 'palette', msg('Look'), 'pill overlay'), stage: 'fit' },
];

const CHAT_WINDOW_TABS: readonly ModuleTab[] = [
  {
    key: 'vrAlerts',
    icon: 'gift',
    label: msg('Alerts'),
    keywords: 'vr gift sub tip cards window',
    stage: 'fit',
  },
];

const botTab = (
  key: string,
  icon: IconKey,
  label: string,
  keywords: string,
  railLabel?: string,
): ModuleTab => ({
  key: `sendaroBot${key}`,
  icon,
  searchIcon: 'bot',
  label,
  keywords,
  railLabel,
});

const BOT_TABS: readonly ModuleTab[] = [
  botTab('General', 'bot', msg('General'), 'chat bot greeting welcome account speed limit'),
  botTab('Commands', 'chat', msg('Commands'), 'chat bot reply custom alias cooldown addcom'),
  botTab('Timers', 'clock', msg('Timers'), 'chat bot repeat message interval schedule'),
  botTab(
    'Moderation',
    'shield',
    msg('Moderation'),
    'chat bot automod links caps spam banned words',
    msg('Mods'),
  ),
  botTab('ModLog', 'scroll', msg('Mod Log'), 'chat bot automod caught deleted timeout ban'),
  botTab('Loyalty', 'crown', msg('Loyalty'), 'chat bot points currency gamble ranks rewards'),
  botTab('Quotes', 'smile', msg('Quotes'), 'chat bot quote'),
  botTab('Giveaway', 'gift', msg('Giveaway'), 'chat bot raffle draw winner keyword'),
  botTab('RaidsAds', 'flag', msg('Raids & Ads'), 'chat bot shoutout ad break snooze', msg('Raids')),
  botTab('Log', 'activity', msg('Log'), 'chat bot sent failed messages'),
];

const ACTIONS_TABS: readonly ModuleTab[] = [
  {
    key: 'triggers',
    icon: 'zap',
    label: msg('Library'),
    keywords:
      'trigger automation event raid scene obs connect websocket password lights hue discord webhook hotkey variable vrchat',
  },
  {
    key: 'actionsHistory',
    icon: 'scroll',
    label: msg('History'),
    keywords: 'actions runs log failed step',
    searchIcon: 'zap',
  },
];

/** There is nothing to choose while every text is English. */
const LANGUAGE: NavItem = {
  key: 'language',
  icon: 'languages',
  label: msg('Language'),
  keywords: 'translation english german spanish',
  tutorial: { page: 'change-the-language', title: msg('Change the language') },
};

/**
 * Every page of the main window. The rail, the search, the titles and the stage all read this table, so a page
 * that isn't here can't be reached, and a new one needs no other row.
 */
export const SECTIONS: readonly NavSection[] = [
  {
    key: 'overlays',
    icon: 'layers',
    label: msg('Overlays'),
    items: [
      {
        key: 'obsSources',
        icon: 'link',
        label: msg('OBS Sources'),
        keywords: 'obs browser sources link url address overlay copy profile',
        searchIcon: 'external',
        tutorial: { page: 'add-an-overlay-to-obs', title: msg('Add an overlay to OBS') },
      },
      {
        key: 'overlay',
        icon: 'chat',
        label: msg('Chat Overlay'),
        group: msg('Chat'),
        tabs: CHAT_OVERLAY_TABS,
        tutorial: { page: 'show-chat-on-your-stream', title: msg('Show chat on your stream') },
      },
      {
        key: 'emoteWall',
        icon: 'smile',
        label: msg('Emote Wall'),
        group: msg('Chat'),
        stage: 'fit',
        keywords: 'emoji emotes float rain gifts',
      },
      {
        key: 'alertBox',
        icon: 'alert',
        label: msg('Alerts'),
        group: msg('Alerts'),
        tabs: ALERT_TABS,
      },
      {
        key: 'eventList',
        icon: 'activity',
        label: msg('Event List'),
        group: msg('Alerts'),
        stage: 480,
        keywords: 'recent supporters follows subs gifts cheers tips raids',
      },
      {
        key: 'tiktokLikes',
        icon: 'heart',
        label: msg('Likes'),
        group: msg('Alerts'),
        tabs: LIKES_TABS,
      },
      {
        key: 'goals',
        icon: 'target',
        label: msg('Goals'),
        group: msg('Goals and games'),
        stage: 480,
        keywords: 'progress bar followers subs target countdown counter',
      },
      {
        key: 'timer',
        icon: 'clock',
        label: msg('Timer'),
        group: msg('Goals and games'),
        stage: 420,
        keywords: 'countdown subathon starting soon break clock',
      },
      {
        key: 'polls',
        icon: 'vote',
        label: msg('Polls'),
        group: msg('Goals and games'),
        stage: 520,
        keywords: 'vote question chat twitch prediction channel points',
      },
      {
        key: 'wheel',
        icon: 'wheel',
        label: msg('Wheel'),
        group: msg('Goals and games'),
        stage: 560,
        keywords: 'spin prize random winner entries',
      },
      {
        key: 'labels',
        icon: 'scroll',
        label: msg('Labels'),
        group: msg('Text'),
        stage: 520,
        keywords: 'latest follower sub cheer tip text counter',
      },
      {
        key: 'carrousel',
        icon: 'film',
        label: msg('Carousel'),
        group: msg('Text'),
        tabs: CAROUSEL_TABS,
      },
    ],
  },
  {
    key: 'tools',
    icon: 'tools',
    label: msg('Tools'),
    railLabel: msg('Tools [rail]'),
    items: [
      { key: 'sendaroBot', icon: 'bot', label: msg('Sendaro Bot'), group: msg('Chat'), tabs: BOT_TABS },
      { key: 'tts', icon: 'mic', label: msg('TTS'), group: msg('Chat'), tabs: SPEECH_TABS },
      {
        key: 'vrOverlay',
        icon: 'radio',
        label: msg('Chat Window'),
        group: msg('Windows'),
        tabs: CHAT_WINDOW_TABS,
      },
      {
        key: 'triggers',
        icon: 'zap',
        label: msg('Actions'),
        group: msg('Automation'),
        tabs: ACTIONS_TABS,
      },
      {
        key: 'redeems',
        icon: 'gift',
        label: msg('Redeems'),
        group: msg('Automation'),
        keywords: 'channel points rewards twitch queue refund',
      },
      {
        key: 'streamInfo',
        icon: 'flag',
        label: msg('Stream Info'),
        group: msg('Broadcast'),
        keywords: 'title category game tags marker shield preset',
      },
    ],
  },
  {
    key: 'app',
    icon: 'settings',
    label: msg('App'),
    dock: 'bottom',
    items: [
      {
        key: 'dataManager',
        icon: 'database',
        label: msg('Data'),
        keywords: 'backup restore export import share code commands nightbot reports',
      },
      ...(TRANSLATED_LANGUAGES.length > 1 ? [LANGUAGE] : []),
      {
        key: 'streamerMode',
        icon: 'eyeOff',
        label: msg('Streamer mode'),
        keywords: 'privacy hide email private info',
      },
      {
        key: 'about',
        icon: 'info',
        label: msg('About'),
        keywords: 'version update help support contact logs diagnostics',
        tutorial: { page: 'check-for-updates-and-get-help', title: msg('Check for updates and get help') },
      },
      { key: 'whatsNew', icon: 'news', label: msg("What's new"), action: true },
      { key: 'discord', icon: 'community', label: msg('Discord community'), action: true, external: true },
    ],
  },
];
