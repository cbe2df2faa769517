/** What the service's website makes its own pages of. Importing it starts nothing: that is `main.tsx`. */
export { plainError, setPlainErrorSite, setTranslator } from '#shared/plainError/index.ts';
export { Toaster, toast, toastAfterReload } from '../components/layers/index.ts';
export {
  BusyIcon,
  Collapse,
  LogoMark,
  MOTION,
  prefersReducedMotion,
  usePresence,
} from '../components/motion/index.ts';
export { reportPageReady, setNavigationHandler } from '../components/widgets/index.ts';
export {
  AI_FEATURE_PATTERN,
  isSourceRun,
  SOURCE_RUN_NAV_ITEMS,
  SOURCE_RUN_OVERLAYS,
  SOURCE_RUN_TABS,
} from '../experimental.ts';
export { clearTeamCookie } from '../features/account/index.ts';
export {
  formatDate,
  formatDateTime,
  formatNumber,
  formatRelative,
  formatTime,
  getLanguage,
  LANGUAGES,
  msg,
  resolveLanguage,
  t,
  tp,
  withParts,
} from '../i18n/index.ts';
export { APP_BASE, PC_ORIGIN } from '../services/address.ts';
export {
  ApiError,
  apiFetchConfig,
  apiPostWithToast,
  apiRead,
  apiRequest,
  appAnsweredText,
  appNotRunningText,
  postJson,
  postSettings,
  warnSettingsNotSaved,
} from '../services/api.ts';
export { useAppInfo } from '../services/appInfo.ts';
export { retryChunkLoad } from '../services/chunks.ts';
export { reportCrash } from '../services/crashReports.ts';
export { openEventStream } from '../services/eventStream.ts';
export { trackBrbTemplate, trackPageView, trackSetupStep } from '../services/usageReports.ts';
