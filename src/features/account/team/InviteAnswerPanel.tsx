/*
 * Asks the server what an invite code offers and lets the signed-in person accept it or leave it.
 * The preview decides the view: a placeholder while it loads, a refusal for a used invite or one
 * for another address, otherwise the offer with its role and permissions. Accepting sends the code
 * through `changeTeam`, closes the panel and then hands the answer to `onJoined`. Declining closes
 * the panel without a `changeTeam` call.
 */
import { useEffect, useState } from 'react';
import { FailureLine, SectionCard } from '../../../components/controls/index.ts';
import { Collapse, SwapLabel } from '../../../components/motion/index.ts';
import { navigate, Skeleton } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { siteApiRequest } from '../../../services/siteApi.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { PermissionList } from './Permissions.tsx';
import { effectivePermissions, offeredRole } from './permissions.ts';
import { changeTeam, type TeamAnswer } from './useTeam.ts';

/** What an invite link offers. */
interface InvitePreview {
  name?: string;
  role?: string;
  perms?: string[];
  /** Used before, or taken back. */
  gone?: boolean;
  /** It was sent to the address of the account that is signed in. */
  forYou?: boolean;
  /**
   * Only an exact false blocks joining; a missing value leaves the button usable.
   */
  confirmed?: boolean;
}

interface InviteAnswerPanelProps {
  code: string;
  email: string;
  onJoined: (answer: TeamAnswer) => void;
}

/** An invite link that was opened on the service's website. */
export function InviteAnswerPanel({ code, email, onJoined }: InviteAnswerPanelProps) {
  const preview = useAnswer(() =>
    siteApiRequest<InvitePreview>(`/api/team/join?code=${encodeURIComponent(code)}`, { method: 'GET' }),
  );
  const { ask } = preview;
  useEffect(() => void ask(), [ask]);
  const [joinError, setJoinError] = useState<string | null>(null);
  const [isJoining, setJoining] = useState(false);
  const [isLeft, setLeft] = useState(false);
  // `joinError` is null until the first try. `join` sets it to an empty text, which `??` keeps, so
  // from then on a preview error no longer shows.
  const error = joinError ?? preview.error?.message ?? '';

  if (isLeft) return null;
  // A failed preview gets past this: `preview.value ?? {}` then gives an empty offer, shown as
  // from "A streamer", with the error below it.
  if (!preview.value && !preview.error) return <Skeleton />;

  function leave() {
    // Hides the panel right away, whether or not the page around it has changed by then.
    setLeft(true);
    navigate('/dashboard/team', { replace: true });
  }
  async function join() {
    setJoinError('');
    setJoining(true);
    try {
      const answer = await changeTeam('accept', { code });
      leave();
      onJoined(answer);
    } catch (failure) {
      setJoinError((failure as Error).message);
      // Needed only after a failure: on success `leave()` has already taken the panel away.
      setJoining(false);
    }
  }

  // `offer` keeps what is left, such as `role` and `perms`, for `offeredRole` and
  // `effectivePermissions`.
  const { name, gone, forYou, confirmed, ...offer } = preview.value ?? {};
  // A missing `forYou` doesn't refuse the invite, only an exact false does. When both hold, `gone`
  // picks the wording.
  if (gone || forYou === false) {
    return (
      <SectionCard title={gone ? t("This invite can't be used") : t('This invite is for another email')}>
        <p>
          {gone
            ? t('It was already used or taken back. Ask the streamer to invite you again.')
            : t(
                "You're signed in as {email}. Sign out, then sign in or sign up with the email the invite was sent to.",
                { email },
              )}
        </p>
        <button type="button" className="ui-btn-secondary" onClick={leave}>
          {gone ? t('See streams you help with') : t('OK')}
        </button>
      </SectionCard>
    );
  }
  const values = { name: name || t('A streamer'), role: offeredRole(offer) };
  return (
    <SectionCard title={t("Join {name}'s team as {role}?", values)}>
      <p>{t("You'll help run their stream from your own account. You can:")}</p>
      <PermissionList permissions={effectivePermissions(offer)} />
      <p className="sd-hint">
        {t(
          'They see your email address on their team page, never your password. You never see their stream keys.',
        )}
      </p>
      {confirmed === false && <p>{t('Confirm your email first (we sent you a link), then join.')}</p>}
      <Collapse show={error !== ''}>
        <FailureLine>{error}</FailureLine>
      </Collapse>
      <p className="sd-hint">{t("You'll join as {email}.", { email })}</p>
      <div className="sd-line">
        <button type="button" className="ui-btn" disabled={isJoining || confirmed === false} onClick={join}>
          <SwapLabel active={isJoining ? 1 : 0} labels={[t('Join the team'), t('Joining…')]} />
        </button>
        <button type="button" className="ui-btn-ghost" onClick={leave}>
          {t('Not now')}
        </button>
      </div>
    </SectionCard>
  );
}
