import './parts.css';
import type { ReactNode } from 'react';
import { giverName } from '#shared/giverName.ts';
import { t } from '../../../i18n/index.ts';
import { openViewerHistory, type Viewer } from '../open.ts';
import { PlatformMark } from './PlatformMark.tsx';

/** A name that opens what is known of whoever has it. */
export function ViewerName({ platform, user, userId }: Viewer) {
  const name = user || userId;
  return (
    <button
      type="button"
      className="stats-viewer"
      title={t('Open their chat history')}
      disabled={!name}
      data-usage-ignore
      translate="no"
      onClick={() => openViewerHistory({ platform, user, userId })}
    >
      <PlatformMark platform={platform} size={13} />
      {/* Whoever gives unnamed has no id. */}
      <bdi>{(userId ? name : giverName(name ?? '', t)) || '?'}</bdi>
    </button>
  );
}

interface PersonRowProps extends Viewer {
  /** Before the name: a place, a time, what it was. */
  lead?: ReactNode;
  /** At the end of the line. */
  end?: ReactNode;
  /** Under the name. */
  children?: ReactNode;
}

export const PersonRow = ({ lead, end, children, ...person }: PersonRowProps) => (
  <li className="stats-row">
    {lead !== undefined && <span className="stats-row-lead">{lead}</span>}
    <ViewerName {...person} />
    <span className="stats-row-end">{end}</span>
    {children}
  </li>
);

/** Scrolls by itself: such lists grow with an audience. */
export const People = ({ children }: { children: ReactNode }) => <ul className="stats-rows">{children}</ul>;
