import type { ComponentType } from 'react';
import type { LoadPage } from '../services/onDemand.ts';
import { onDemand } from '../services/onDemand.ts';

/** What each tab of the navigation draws. Pages that are one module with several tabs read the tab themselves. */
const LOADERS: Record<string, LoadPage> = {
  obsSources: () => import('../features/chat/sources/ObsSourcesPage.tsx'),
  appearance: () => import('../features/chat/settings/LookTab.tsx'),
  layout: () => import('../features/chat/settings/LayoutTab.tsx'),
  type: () => import('../features/chat/settings/TypeTab.tsx'),
  animation: () => import('../features/chat/settings/AnimationTab.tsx'),
  events: () => import('../features/chat/settings/events/EventsTab.tsx'),
  keywords: () => import('../features/chat/settings/WordsTab.tsx'),
  sounds: () => import('../features/chat/settings/SoundsTab.tsx'),
  censor: () => import('../features/chat/settings/censor/CensorTab.tsx'),

  vrAlerts: () => import('../features/alerts/VrAlertsTab.tsx'),
  alertBox: () => import('../features/alerts/AlertBoxTab.tsx'),
  customScenes: () => import('../features/alerts/ScenesTab.tsx'),
  goals: () => import('../features/widgets/goals/GoalsPage.tsx'),
  timer: () => import('../features/widgets/timer/TimerPage.tsx'),
  polls: () => import('../features/widgets/polls/PollsPage.tsx'),
  wheel: () => import('../features/widgets/wheel/WheelPage.tsx'),
  labels: () => import('../features/widgets/labels/LabelsPage.tsx'),
  eventList: () => import('../features/widgets/eventList/EventListPage.tsx'),
  emoteWall: () => import('../features/widgets/emoteWall/EmoteWallPage.tsx'),
  likesStyle: () => import('../features/widgets/tiktokLikes/LikesStyleTab.tsx'),
  likesBehavior: () => import('../features/widgets/tiktokLikes/LikesMotionTab.tsx'),
  tiktokJoins: () => import('../features/widgets/tiktokJoins/JoinsTab.tsx'),
  carrouselContent: () => import('../features/widgets/carrousel/ContentTab.tsx'),
  carrouselLayout: () => import('../features/widgets/carrousel/LayoutTab.tsx'),
  carrouselStyle: () => import('../features/widgets/carrousel/StyleTab.tsx'),
  carrouselMotion: () => import('../features/widgets/carrousel/MotionTab.tsx'),

  ttsEngine: () => import('../features/speech/engine/EnginePage.tsx'),
  ttsVoices: () => import('../features/speech/voices/VoicesPage.tsx'),
  ttsAudience: () => import('../features/speech/audience/AudiencePage.tsx'),
  ttsBehavior: () => import('../features/speech/BehaviorPage.tsx'),
  ttsExternal: () => import('../features/speech/RemotePage.tsx'),
  ttsPill: () => import('../features/speech/PillPage.tsx'),

  sendaroBotGeneral: () => import('../features/bot/general/GeneralTab.tsx'),
  sendaroBotCommands: () => import('../features/bot/commands/CommandsTab.tsx'),
  sendaroBotTimers: () => import('../features/bot/timers/TimersTab.tsx'),
  sendaroBotModeration: () => import('../features/bot/moderation/ModerationTab.tsx'),
  sendaroBotModLog: () => import('../features/bot/logs/ModLogTab.tsx'),
  sendaroBotLoyalty: () => import('../features/bot/loyalty/LoyaltyTab.tsx'),
  sendaroBotQuotes: () => import('../features/bot/QuotesTab.tsx'),
  sendaroBotGiveaway: () => import('../features/bot/giveaway/GiveawayTab.tsx'),
  sendaroBotRaidsAds: () => import('../features/bot/RaidsAdsTab.tsx'),
  sendaroBotLog: () => import('../features/bot/logs/LogTab.tsx'),

  streamInfo: () => import('../features/streamInfo/StreamInfoPage.tsx'),
  redeems: () => import('../features/redeems/RedeemsPage.tsx'),

  triggers: () => import('../features/actions/LibraryPage.tsx'),
  actionsHistory: () => import('../features/actions/HistoryPage.tsx'),

  dataManager: () => import('../features/data/DataPage.tsx'),
  about: () => import('../features/about/AboutPage.tsx'),
  dashboard: () => import('../features/chatWindows/VrDashboardPanel.tsx'),
  language: () => import('../features/language/LanguagePage.tsx'),
  streamerMode: () => import('../features/streamerMode/StreamerModePage.tsx'),
};

export const PAGES: ReadonlyMap<string, () => ComponentType> = new Map(
  Object.entries(LOADERS).map(([tab, load]) => [tab, onDemand(tab, load)]),
);
