import './docks.css';
import { ConfirmDialog, Toaster, TooltipLayer } from '../../components/layers/index.ts';
import { isSourceRun } from '../../experimental.ts';
import { t } from '../../i18n/index.ts';
import { PageProvider, useLive } from '../../live/index.tsx';
import { createWindow } from '../../live/window.ts';
import { apiPostWithToast } from '../../services/api.ts';
import { useAppInfo } from '../../services/appInfo.ts';
import { listen } from '../../services/pageEvents.ts';
import { Docks } from './Docks.tsx';
import { createDockLists } from './lists.ts';
import { pieceOf } from './only.ts';
import { Piece } from './Piece.tsx';

// As a dock inside OBS it is a window for the streamer too, and no overlay.
document.documentElement.dataset.surface = 'app';

// Some editors lead to pages that only the main window has.
listen(
  'sendaro:open-tab',
  ({ tab }) =>
    void apiPostWithToast('POST /api/windows/page', {
      body: { tab },
      failMessage: t("Sendaro's window didn't open"),
    }),
);

const page = createWindow();
const lists = createDockLists(page);

function Content() {
  // An installed copy doesn't offer the chat windows yet.
  const hasChatWindows = isSourceRun(useAppInfo());
  const piece = pieceOf();
  // Before that the defaults would look like the streamer's own choice.
  if (!useLive('loaded')) return null;
  if (piece && (piece !== 'vroverlay' || hasChatWindows)) return <Piece piece={piece} lists={lists} />;
  return <Docks lists={lists} hasChatWindows={hasChatWindows} />;
}

/** Small live views and a few editors: a window of its own, and docks inside OBS. */
export default function DocksWindow() {
  return (
    <PageProvider page={page}>
      <Content />
      <Toaster />
      <ConfirmDialog />
      <TooltipLayer />
    </PageProvider>
  );
}
