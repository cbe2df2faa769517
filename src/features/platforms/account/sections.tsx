/*
 * Draws the parts of the platforms dialog that concern the account: the note and channels under
 * one platform, a banner for sign-ins that exist on this PC only, and a footer line. They all read
 * the same `account` object, and their buttons call its actions, whose answers replace the view
 * they are drawn from. A sign-in under way in the browser is shown by `SignInProgress`, which the
 * note and the banner both use. While there is no view yet, none of them draws anything.
 */
import { sentences } from '#shared/sentences.ts';
import './account.css';
import type { AccountPlatform } from '#shared/contract/accountConnections.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { Notice, NoticeButton, TryAgainNotice } from '../../../components/controls/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { AccountAction } from './AccountAction.tsx';
import { AccountChannelList } from './Channels.tsx';
import { connectionNote } from './connectionNote.ts';
import type { AccountConnections } from './useAccountConnections.ts';

/**
 * Also sets the order of the names and buttons in the banner.
 */
const ACCOUNT_PLATFORMS: readonly AccountPlatform[] = ['twitch', 'youtube', 'kick'];

interface Props {
  account: AccountConnections;
}

/** The sign-in that goes on in the streamer's browser. */
function SignInProgress({ account, platform }: Props & { platform?: AccountPlatform }) {
  const signingIn = account.view?.signingIn;
  // With a platform given, a sign-in for another one is ignored. Without it, whichever sign-in is
  // under way is shown.
  if (!signingIn || (platform && signingIn.platform !== platform)) return null;
  return (
    <Notice
      action={
        <NoticeButton disabled={account.busy === 'cancel'} onClick={account.cancel}>
          {t('Cancel')}
        </NoticeButton>
      }
    >
      {t('Finish signing in to {platform} in your browser.', {
        platform: platformLabel(signingIn.platform),
      })}
      {signingIn.code && (
        <>
          {' '}
          {t('Code:')} <b className="platforms-code">{signingIn.code}</b>
        </>
      )}
    </Notice>
  );
}

/** Under a platform's own sign-in: what the Sendaro account has to do with it. */
export function AccountConnectionNote({ account, platform }: Props & { platform: AccountPlatform }) {
  const { view, begin, use } = account;
  // An inactive account has no notes or channels to show, but a sign-in that has already begun
  // still needs its code and its Cancel button.
  if (!view?.active) return <SignInProgress account={account} platform={platform} />;
  const { from, error } = view.here[platform];
  const mine = view.connections.filter(row => row.platform === platform);
  const note = connectionNote(view, platform);
  // Tells the two kinds of button apart. With an id, the press switches to a connection that the
  // account already holds, under the key "use:" and the id; without one, it starts a new sign-in
  // under "begin:" and the platform.
  const id = note?.action?.use;
  // Being live blocks just the switch to another connection, so a new sign-in can still be started
  // then. The channel list also appears for a sign-in on this PC once the account holds more than
  // one connection for the platform, since the rows have something to compare.
  return (
    <>
      {note && (
        <div className="platforms-note">
          <p className="sd-hint">{note.text}</p>
          {note.action && (
            <AccountAction
              account={account}
              busyKey={id ? `use:${id}` : `begin:${platform}`}
              label={note.action.label}
              run={() => (id ? use(id) : begin(platform))}
              why={id && view.live ? t("You're live. Switch accounts after the stream.") : undefined}
            />
          )}
        </div>
      )}
      {(from === 'account' || mine.length > 1) && (
        <AccountChannelList account={account} platform={platform} rows={mine} />
      )}
      {error && <Notice tone="warning">{error}</Notice>}
      <SignInProgress account={account} platform={platform} />
    </>
  );
}

/** At the top of the list: what works on this PC only. */
export function MoveToAccountBanner({ account }: Props) {
  const { view, begin } = account;
  if (!view?.active) return null;
  // A sign-in that will move after the stream is left out, because the move is already arranged
  // and needs no button.
  const onlyHere = ACCOUNT_PLATFORMS.filter(platform => {
    const { from, inAccount, afterStream } = view.here[platform];
    return from === 'pc' && !inAccount && !afterStream;
  });
  if (onlyHere.length === 0) return null;
  // May be empty, so each use below has the platform's label to fall back on.
  const nameOf = (platform: AccountPlatform) => view.here[platform].name;
  // A name comes with its platform, such as "Elk (Kick)", as the same name may be used on several.
  const names = formatList(
    onlyHere.map(platform => {
      const label = platformLabel(platform);
      return nameOf(platform) ? t('{name} ({platform})', { name: nameOf(platform), platform: label }) : label;
    }),
  );
  // A single button may carry the channel's name, "Move Elk to my account"; with two or more, each
  // carries its platform's label so they can be told apart. The progress notice needs no platform
  // here, because the check in front of it lets through only a sign-in for one of the listed
  // platforms.
  return (
    <Notice stack>
      <span>
        {sentences([
          onlyHere.length === 1
            ? t('{names} is only signed in on this PC, not in your Sendaro account.', { names })
            : t('{names} are only signed in on this PC, not in your Sendaro account.', { names }),
          onlyHere.length === 1
            ? t(
                'Move it once (one sign-in in your browser) and the website and your other PCs share it. Nothing stops working meanwhile.',
              )
            : t(
                'Move each once (one sign-in in your browser) and the website and your other PCs share them. Nothing stops working meanwhile.',
              ),
        ])}
      </span>
      <span className="sd-line">
        {onlyHere.map(platform => (
          <AccountAction
            key={platform}
            account={account}
            busyKey={`begin:${platform}`}
            label={t('Move {name} to my account', {
              // Somebody may go by one name everywhere.
              name: (onlyHere.length === 1 && nameOf(platform)) || platformLabel(platform),
            })}
            run={() => begin(platform)}
          />
        ))}
      </span>
      {view.signingIn && onlyHere.includes(view.signingIn.platform) && <SignInProgress account={account} />}
    </Notice>
  );
}

export function AccountFooter({ account: { view, refresh } }: Props) {
  if (!view?.signedIn) return null;
  // Comes before the `active` check, so a failed read is reported with a retry even when the
  // account isn't active.
  if (view.problem) {
    return (
      <TryAgainNotice onRetry={refresh}>
        {t("Couldn't read your Sendaro account's connections:")} {view.problem}
      </TryAgainNotice>
    );
  }
  if (!view.active) return null;
  return (
    <p className="sd-hint">
      {t("Twitch, YouTube and Kick here are the same as on your Sendaro account's Platforms page.")}
    </p>
  );
}
