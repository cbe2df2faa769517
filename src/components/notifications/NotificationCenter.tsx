/*
 * Puts a bell with the unread count in the top bar and opens a popover with the list of notices.
 * The notices are held by the bell and handed down to the panel, so the badge and the list work on
 * the same rows and a change in one shows in the other. The panel adds what belongs to the open
 * view: which row has its choices unfolded, and the ways out to a notice's link or to the settings
 * page. Leaving by either way also closes the popover.
 */
import './notifications.css';
import { Bell, BellOff } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { NoticeLink } from '#shared/contract/notifications.ts';
import type { NotifyKind } from '#shared/notifyKinds.ts';
import { t, tp } from '../../i18n/index.ts';
import { tell } from '../../services/pageEvents.ts';
import { keep } from '../../services/stored.ts';
import { ConfirmButton } from '../controls/index.ts';
import { countText, placeOf } from '../nav/index.ts';
import { BarPopover } from '../topbar/BarPopover.tsx';
import { useNoticePrefs } from './KindChoices.tsx';
import { NoticeRow } from './NoticeRow.tsx';
import { useNotices } from './useNotices.ts';

type Navigate = (link: NoticeLink) => void;

/** The page with every choice about notices. */
const SETTINGS_TAB = 'emailNotifications';
/**
 * Serves twice: as the key under which the kind is kept and as the name of the page event. Whoever
 * reads one must use the same string for the other.
 */
const FOCUS = 'notifications:focus';
/**
 * Given to the confirm button as its window, in milliseconds: four seconds for the second press.
 */
const DISARM_MS = 4000;

/** Opens that page at one kind of notice. It may be open already, or only about to be drawn. */
function openNotificationSettings(navigate: Navigate, kind: NotifyKind | null) {
  // Kept before the navigation, so that a page drawn because of it can find the kind. The event
  // afterwards is for a page that is already there and won't be drawn anew. Without a kind nothing
  // is kept, and the event carries null.
  if (kind) keep(FOCUS, kind);
  navigate({ tab: SETTINGS_TAB });
  tell(FOCUS, { kind });
}

interface PanelProps {
  notices: ReturnType<typeof useNotices>;
  onNavigate?: Navigate;
  onClose: () => void;
}

function Panel({ notices, onNavigate, onClose }: PanelProps) {
  const { rows, unread } = notices;
  const prefs = useNoticePrefs();
  // Repeats are counted without a word.
  const { ask } = notices;
  // Asks anew when the panel mounts, which brings counts up to date. `void` drops the result,
  // because React takes what an effect returns for its cleanup function.
  useEffect(() => void ask(), [ask]);
  // The id of the row whose choices are unfolded. One id for the whole list means that opening a
  // second row folds the first.
  const [choosing, setChoosing] = useState<number | null>(null);

  // Gives a handler, or undefined if there is no way to navigate or no place for the settings tab.
  // The buttons hang on that: the empty list leaves out its link, and a row without a kind its
  // settings tool.
  const settingsFor = (kind: NotifyKind | null) =>
    onNavigate && placeOf(SETTINGS_TAB)
      ? () => {
          openNotificationSettings(onNavigate, kind);
          onClose();
        }
      : undefined;
  const openSettings = settingsFor(null);

  return (
    <>
      <div className="notice-head">
        <h2>{t('Notifications')}</h2>
        {unread > 0 && <span className="sd-hint">{tp(unread, '{count} new', '{count} new')}</span>}
        {rows.length > 0 && (
          <span className="notice-actions">
            <button
              type="button"
              className="ui-btn-ghost ui-btn-sm"
              title={t('Mark everything as read')}
              disabled={unread === 0}
              onClick={notices.readAll}
            >
              {t('Mark all read')}
            </button>
            <ConfirmButton
              className="ui-btn-ghost ui-btn-sm"
              title={t('Remove every notification')}
              confirmContent={t('Press again to clear')}
              confirmTitle={t('Press again to clear')}
              window={DISARM_MS}
              onConfirm={notices.clear}
            >
              {t('Clear all')}
            </ConfirmButton>
          </span>
        )}
      </div>
      {rows.length === 0 ? (
        <div className="notice-none">
          <BellOff size={22} aria-hidden="true" />
          <b>{t('No notifications.')}</b>
          <p className="sd-hint">
            {t('Dropped streams, ended sign-ins, failed actions and new stream stats show up here.')}
          </p>
          {openSettings && (
            <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={openSettings}>
              {t("Choose what you're told about")}
            </button>
          )}
        </div>
      ) : (
        <ul className="notice-list">
          {rows.map(row => (
            <NoticeRow
              key={row.id}
              row={row}
              prefs={prefs}
              choosing={choosing === row.id}
              onPress={() => {
                // Marked as read before the page changes, and also when the notice has no link.
                // For a row that was read already this does nothing, so the press just follows the
                // link and closes.
                notices.read(row);
                if (row.link) onNavigate?.(row.link);
                onClose();
              }}
              onDismiss={() => notices.dismiss(row)}
              onChoose={() => setChoosing(choosing === row.id ? null : row.id)}
              onMore={settingsFor(row.kind)}
            />
          ))}
        </ul>
      )}
    </>
  );
}

/** The bell of the top bar. */
export function NotificationCenter({ onNavigate }: { onNavigate?: Navigate }) {
  // Called here and not in the panel, since the badge needs the count while the popover is closed.
  const notices = useNotices();
  const { unread } = notices;
  return (
    <BarPopover
      label={t('Notifications')}
      className="ui-topbtn bar-icon"
      title={
        unread > 0
          ? tp(unread, '{count} unread notification', '{count} unread notifications')
          : t('Notifications')
      }
      ariaLabel={unread > 0 ? t('Notifications, {count} unread', { count: unread }) : t('Notifications')}
      face={
        <>
          <Bell size={15} aria-hidden="true" />
          {unread > 0 && (
            <span className="nav-count bar-count" aria-hidden="true">
              {countText(unread)}
            </span>
          )}
        </>
      }
    >
      {close => <Panel notices={notices} onNavigate={onNavigate} onClose={close} />}
    </BarPopover>
  );
}
