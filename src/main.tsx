import './boot/fills.ts';
import './styles/index.css';
import { createRoot } from 'react-dom/client';
import { setTranslator } from '#shared/plainError/index.ts';
import { ErrorBoundary } from './boot/ErrorBoundary.tsx';
import { LoadedPage, loadPage } from './boot/LoadedPage.tsx';
import { languageBootstrap } from './boot/language.ts';
import { pickApp } from './boot/views.ts';
import { t } from './i18n/index.ts';
import { LanguageRoot } from './i18n/LanguageRoot.tsx';
import { firstConfig } from './services/api.ts';
import { setAppInfo } from './services/appInfo.ts';
import { reportWindowErrors } from './services/crashReports.ts';
import { isOverlayPage, readAddress } from './services/pageAddress.ts';
import { tagSockets } from './services/taggedSocket.ts';

/**
 * Whatever the server does, something is on screen before the streamer wonders. Viewers miss nothing, and would read
 * English on stream: after a restart all overlays load at once, beside a game.
 */
const LATEST_DRAW_MS = isOverlayPage() ? 10_000 : 3000;

setTranslator(t);
reportWindowErrors();
tagSockets({
  onSettings: languageBootstrap,
  // A window outlives updates of the app; an overlay needn't read this long frame twice.
  onHello: isOverlayPage() ? null : ({ config }) => setAppInfo(config?.app),
});
// The windows of the app have looks of their own; overlays keep the plain ground.
if (!isOverlayPage()) document.documentElement.dataset.surface = 'app';

const page = loadPage(
  pickApp(readAddress(), {
    window: () => import('./app/index.tsx'),
    overlay: () => import('./features/chat/overlays/ChatOverlay.tsx'),
  }),
);
firstConfig().then(config => setAppInfo(config?.app));

const draw = () =>
  createRoot(document.getElementById('root')!).render(
    <ErrorBoundary>
      <LanguageRoot>
        <LoadedPage page={page} />
      </LanguageRoot>
    </ErrorBoundary>,
  );

// Not awaited here: the page's chunk may import this one, and would wait for its end.
Promise.race([
  Promise.all([languageBootstrap(), page.settled]),
  new Promise(resolve => setTimeout(resolve, LATEST_DRAW_MS)),
]).then(draw);
