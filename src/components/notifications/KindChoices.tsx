/*
 * Lets the streamer choose, from a notice, whether more of its kind shall come and where.
 * `useNoticePrefs` reads the choices once and saves changes; `KindChoices` draws the switches for
 * one kind from what the hook returns, so whoever renders it has to hold the hook. A change shows
 * at once, goes to the server, and is taken back if saving fails.
 */
import { useEffect, useState } from 'react';
import type { NoticesView } from '#shared/contract/notifications.ts';
import { msg } from '#shared/msg.ts';
import type { NotifyKind } from '#shared/notifyKinds.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { FailureLine, SwitchRow } from '../controls/index.ts';

/**
 * Typed over every `NotifyKind`, so a new kind without a label doesn't compile.
 */
export const NOTIFICATION_KIND_LABELS: Record<NotifyKind, string> = {
  drop: msg('A platform dropped'),
  protect: msg('Disconnect protection kicked in'),
  ended: msg('We had to end your stream'),
  youtubeLive: msg('YouTube live warnings'),
  stats: msg('Stream stats are ready'),
  signedout: msg('A platform signed you out'),
  unstable: msg('A chat connection is unstable'),
  actionFailed: msg('An action failed'),
  bugFixed: msg('A bug you reported was fixed'),
  bugQuestion: msg('A question about your bug report'),
  overlayTooBig: msg('Overlay settings not reaching your account'),
};

/**
 * Also the key under which a choice stands, both in `prefs` and in the request.
 */
type Channel = 'bell' | 'popup';

/** The streamer's choices, read when the panel opens. */
export function useNoticePrefs() {
  // Null until the choices have been read; the switches are drawn only after that.
  const [view, setView] = useState<NoticesView | null>(null);
  // Concerns the last attempt to save, and is cleared when the next one starts.
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    apiRequest('GET /api/notifications/prefs').then(setView, () => {});
  }, []);

  async function setNotificationPref(kind: NotifyKind, channel: Channel, on: boolean) {
    // One choice at a time: another may have been made before the answer comes.
    const show = (value: boolean) =>
      setView(old => {
        // Nothing has been read yet, so there is nothing to change on screen.
        if (!old) return old;
        const { prefs } = old;
        // Copies each level down to the one value and leaves the rest as it is at that moment.
        // Working from `old` and not from `view` matters here, since this also runs after the wait
        // for the server.
        return { ...old, prefs: { ...prefs, [channel]: { ...prefs[channel], [kind]: value } } };
      });
    setFailed(false);
    show(on);
    try {
      // Sends only the choice that changed: turning off the bell for `stats` sends `{ bell: {
      // stats: false } }`.
      await apiRequest('POST /api/notifications/prefs', { body: { [channel]: { [kind]: on } } });
    } catch {
      // Turns back just this switch. If saving the bell fails after the pop-up of the same kind
      // was changed, the pop-up keeps its new value.
      show(!on);
      setFailed(true);
    }
  }
  return { view, failed, setNotificationPref };
}
export type NoticePrefs = ReturnType<typeof useNoticePrefs>;

interface KindChoicesProps {
  kind: NotifyKind;
  prefs: NoticePrefs;
  /** Leads to the page with every choice, where there is one. */
  onMore?: () => void;
}

/** Whether more notices like this one shall come, and where. */
export function KindChoices({
  kind,
  prefs: { view, failed, setNotificationPref },
  onMore,
}: KindChoicesProps) {
  // A kind with no value of its own counts as on.
  const bell = view?.prefs.bell[kind] ?? true;
  // The main switch for pop-ups. While it is off, the kind's switch shows as off and can't be
  // pressed, but its own choice is untouched: with `popup[kind]` true it shows as on again once
  // `popups` is.
  const popups = view?.prefs.popups ?? true;
  return (
    <div className="notice-choices">
      <p className="ui-label">{t('Notices like this')}</p>
      <b>{t(NOTIFICATION_KIND_LABELS[kind])}</b>
      {!view && <p className="sd-hint">{t('Loading your choices...')}</p>}
      {view && (
        <>
          <SwitchRow
            label={t('Show in the app')}
            checked={bell}
            onChange={on => setNotificationPref(kind, 'bell', on)}
            hintInline={!bell && t("New ones won't show here. This one stays until you clear it.")}
          />
          {view.kinds[kind].popupAble && (
            <SwitchRow
              label={view.os === 'darwin' ? t('Mac pop-up') : t('Windows pop-up')}
              checked={popups && view.prefs.popup[kind]}
              disabled={!popups}
              onChange={on => setNotificationPref(kind, 'popup', on)}
              hintInline={!popups && t('Every pop-up is off, on the Notifications page.')}
            />
          )}
        </>
      )}
      {failed && <FailureLine>{t("That wasn't saved. Try again.")}</FailureLine>}
      {onMore && (
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onMore}>
          {t('More choices, like email')}
        </button>
      )}
    </div>
  );
}
