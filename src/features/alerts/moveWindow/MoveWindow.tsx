import './moveWindow.css';
import { Move } from 'lucide-react';
import type { MovedWindow } from '#shared/contract/windows.ts';
import { Toaster } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { moveWindow } from './moveWindow.ts';

const moved = new URLSearchParams(location.search).get('window') as MovedWindow;

/** Stands in a window that lets every click through, for as long as the streamer drags it. */
export default function MoveWindow() {
  return (
    <main className="move-window">
      <Move aria-hidden="true" />
      <p>{t('Drag this window to where you want it.')}</p>
      <button type="button" className="ui-btn" onClick={() => moveWindow(moved, false)}>
        {t('Done')}
      </button>
      <Toaster />
    </main>
  );
}
