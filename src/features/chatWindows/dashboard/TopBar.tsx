/*
 * Draws the bar with the grip, a status mark per streaming platform, and buttons that close the VR
 * chat window and the dashboard. The marks follow the live `statuses`, while the buttons post to
 * the server and change nothing locally.
 */
import { GripVertical, X } from 'lucide-react';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { connectionState } from '../../../live/connectionState.ts';
import { useLive } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { PLATFORMS } from './platforms.ts';

/** The window is moved by it. */
export function TopBar() {
  const statuses = useLive('statuses');
  return (
    <header className="dashboard-bar">
      <span className="dashboard-grip" title={t('Drag to move window')}>
        <GripVertical size={15} aria-hidden="true" />
      </span>
      <h1>{t('Dashboard')}</h1>
      {PLATFORMS.map(id => {
        // A platform may have no entry yet, so `connectionState` can be handed undefined.
        const { word, tone } = connectionState(statuses[id]?.state);
        const error = statuses[id]?.error;
        // One string is both tooltip and accessible name, since the dot tells the state by colour
        // alone. A label "Kick", the word "Error" and the error "timeout" give "Kick: Error
        // (timeout)"; without an error the brackets are left out.
        const title = `${platformDescriptor(id).label}: ${word}${error ? ` (${error})` : ''}`;
        return (
          <span key={id} className="dashboard-mark" role="img" title={title} aria-label={title}>
            <PlatformIcon platform={id} size={14} isNamed />
            <i className="sd-dot" data-tone={tone} />
          </span>
        );
      })}
      <button
        type="button"
        title={t('Close VR chat overlay window')}
        onClick={() => apiPostWithToast('POST /api/vr/close')}
      >
        {t('VR')}
      </button>
      <button
        type="button"
        className="dashboard-close"
        title={t('Close dashboard')}
        aria-label={t('Close dashboard')}
        onClick={() => apiPostWithToast('POST /api/vrdashboard/close')}
      >
        <X size={15} aria-hidden="true" />
      </button>
    </header>
  );
}
