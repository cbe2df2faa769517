/*
 * Draws the settings page for notices from two sets of choices that load separately: those of this
 * PC and those of the streamer's account. Until the PC's choices are there, only a placeholder or
 * a retry shows; the account's are asked for once the link says the streamer is signed in. Both
 * sets report to one save state, so a single chip and a single error line cover them. A change
 * travels as a patch to `save`, shows at once and then gives way to what the server confirmed
 * last.
 */
import './notices.css';
import { useEffect, useState } from 'react';
import { SITE_HOST } from '#shared/site.ts';
import { Notice, SectionCard, SwitchRow, TryAgainNotice } from '../../../components/controls/index.ts';
import { Skeleton } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { siteApiRequest, sitePost } from '../../../services/siteApi.ts';
import { ABOUT } from '../about.ts';
import { useCloudLink } from '../cloudLink.ts';
import {
  type AccountPatch,
  type AccountView,
  EMAIL_KINDS,
  isPcRowShown,
  noEmails,
  type PcPatch,
  presetPatch,
} from './choices.ts';
import { AlwaysSentList, EmailPresetsCard, NoEmailCard } from './EmailCards.tsx';
import { NOTIFY_GROUPS, type NotifyGroup, type NotifyRow } from './groups.ts';
import { NotificationKindRow } from './NotificationKindRow.tsx';
import { ThisPcCard } from './ThisPcCard.tsx';
import { useChoices, useSaveState } from './useChoices.ts';
import { useFocusedKind } from './useFocusedKind.ts';

const ACCOUNT = '/api/account/notifications';

const THIS_PC = {
  read: () => apiRequest('GET /api/notifications/prefs'),
  write: (body: PcPatch) => apiRequest('POST /api/notifications/prefs', { body }),
};
const SHAPE = { prefs: { email: {}, screen: {} } };
/**
 * Reading asks for `email` on top of the prefs, while a write answers the prefs alone:
 * `useChoices` lays that answer over the value it had, so `email` and `mailOn` stay. `mailOn`
 * isn't part of the shape, and the page warns only when it is exactly false, so an answer without
 * it shows no warning.
 */
const IN_ACCOUNT = {
  read: () => siteApiRequest<AccountView>(ACCOUNT, { method: 'GET', shape: { ...SHAPE, email: '' } }),
  write: (patch: AccountPatch) => sitePost<Pick<AccountView, 'prefs'>>(ACCOUNT, patch, SHAPE),
};

const NotLoaded = ({ onRetry }: { onRetry: () => void }) => (
  <TryAgainNotice tone="danger" onRetry={onRetry}>
    {t(
      "This page didn't load. Try again. If it keeps happening, restart Sendaro after your stream: your stream isn't affected.",
    )}
  </TryAgainNotice>
);

/** What Sendaro tells the streamer of, and where. The choices for e-mail need the account, those for this PC don't. */
export default function NotificationsPage() {
  const { link } = useCloudLink();
  const saves = useSaveState();
  const onPc = useChoices(THIS_PC, saves);
  const account = useChoices(IN_ACCOUNT, saves);
  // The id of the one row whose example is open, so opening another closes it.
  const [example, setExample] = useState('');
  const isSignedIn = link?.signedIn === true;
  const { ask: askPc, value: pc } = onPc;
  const { ask: askAccount } = account;
  useEffect(() => void askPc(), [askPc]);
  useEffect(() => {
    if (isSignedIn) void askAccount();
  }, [askAccount, isSignedIn]);
  // An answer read before a sign-out may still be in `account.value`; without this check its
  // e-mail choices would stay on the page.
  const mine = isSignedIn ? account.value : null;
  // Tells whether the account's side has had its first outcome: false while `link` is null, true
  // at once when signed out, and when signed in true after an answer or an error. A failed account
  // read thus still lets the PC's rows show.
  const isSettled = link !== null && (!isSignedIn || mine !== null || account.error !== null);
  // Called before the early return, since hooks have to run in the same order on each render. It
  // waits for both sides because the rows aren't drawn before that. What it answers is compared
  // with `row.pc` and not `row.id`: `stats` flashes the row `report`.
  const flash = useFocusedKind(pc !== null && isSettled);

  if (!pc) return onPc.error ? <NotLoaded onRetry={askPc} /> : <Skeleton />;

  const prefs = mine?.prefs ?? null;
  // With the account's prefs, every row that can be e-mailed shows; the others need a notice on
  // this PC. Signed out, `trouble` has no `pc` and is left out, while `drop` shows as long as
  // `pc.kinds` has it.
  const isShown = ({ appOnly, pc: kind }: NotifyRow) => (prefs && !appOnly) || isPcRowShown(pc, kind);

  const group = ({ icon: Sign, title, sub, skipSeen, rows }: NotifyGroup) => {
    const shown = rows.filter(isShown);
    return (
      shown.length > 0 && (
        <SectionCard
          key={title}
          title={
            <span className="notify-title">
              <Sign size={16} aria-hidden="true" />
              {t(title)}
            </span>
          }
          hintInline={t(sub)}
        >
          <ul className="notify-rows">
            {shown.map(row => (
              <NotificationKindRow
                key={row.id}
                row={row}
                prefs={prefs}
                pc={pc}
                open={example === row.id}
                onOpen={open => setExample(open ? row.id : '')}
                onAccount={account.save}
                onPc={onPc.save}
                flash={flash !== '' && flash === row.pc}
              />
            ))}
          </ul>
          {skipSeen && prefs && (
            <SwitchRow
              label={t('Skip the email if I already saw it')}
              hintInline={t(
                'When the dashboard on {site} is open during your stream, alerts show there and no email is sent. You only get the email if nobody was watching.',
                { site: SITE_HOST },
              )}
              checked={prefs.skipSeen}
              onChange={on => account.save({ skipSeen: on })}
            />
          )}
        </SectionCard>
      )
    );
  };
  // A kind missing from the prefs counts as off. With none on, `noEmails()` would turn nothing
  // off, so its button is disabled.
  const hasEmails = prefs !== null && EMAIL_KINDS.some(kind => prefs.email[kind]);

  return (
    <>
      <p className="sd-hint">{t(ABOUT.emailNotifications)}</p>
      {saves.error && <Notice tone="danger">{saves.error}</Notice>}
      <div className="panel-columns roomy">
        <div>
          <ThisPcCard pc={pc} onPc={onPc.save} saves={saves} />
          {mine?.mailOn === false && (
            <Notice tone="warning" role="note">
              {t(
                "Emails are paused for now. Your pop-ups and the app's notices still work, and your email choices are kept for when emails are back.",
              )}
            </Notice>
          )}
          {mine ? (
            <EmailPresetsCard
              prefs={mine.prefs}
              email={mine.email}
              onPick={preset => account.save(presetPatch(preset))}
            />
          ) : isSettled ? (
            <NoEmailCard isSignedIn={isSignedIn} onSignIn={() => openTab('account')} onRetry={askAccount} />
          ) : (
            <Skeleton />
          )}
          {isSettled && NOTIFY_GROUPS.slice(0, 1).map(group)}
        </div>
        <div>
          {isSettled && NOTIFY_GROUPS.slice(1).map(group)}
          {prefs && (
            <>
              <AlwaysSentList />
              <div className="sd-line notify-foot">
                <span className="sd-hint">
                  {t('Every email you can turn off has a link at the bottom to stop that kind.')}
                </span>
                <button
                  type="button"
                  className="ui-btn-secondary ui-btn-sm"
                  disabled={!hasEmails}
                  title={hasEmails ? undefined : t('All optional emails are already off')}
                  onClick={() => account.save(noEmails())}
                >
                  {t('Stop all optional emails')}
                </button>
              </div>
            </>
          )}
        </div>
      </div>
    </>
  );
}
