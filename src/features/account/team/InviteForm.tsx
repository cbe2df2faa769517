/*
 * Collects an address, a starting role and permissions for one open seat, plus the streamer's own
 * name when none is known yet. RolePicker and PermissionPanel both work on the `permissions` state
 * held here: a role fills the whole list, a switch then changes it. Nothing is sent until submit,
 * which checks the input, saves the name if needed, asks for the invite and hands the answer and
 * the trimmed address to onInvited. A failure lands in `error`, which typing clears.
 */
import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { FailureLine, Field, Form, SectionCard } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { toast } from '../../../services/toast.ts';
import { PermissionPanel, RolePicker } from './Permissions.tsx';
import { flipPermission, ROLE_PERMISSIONS, type Role } from './permissions.ts';
import { changeTeam, type TeamAnswer } from './useTeam.ts';

const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const EXAMPLE = verbatim('name@example.com');
/**
 * TeamNameLine uses the same limit, so a name entered here still fits when it is edited there.
 */
export const NAME_LENGTH = 40;

interface InviteFormProps {
  /** Counted from 1. */
  seat: number;
  /** Nobody would know whose team it is. */
  needsName: boolean;
  onInvited: (answer: TeamAnswer, email: string) => void;
}

/** For an open seat: who is asked, and what they may do. */
export function InviteForm({ seat, needsName, onInvited }: InviteFormProps) {
  const [name, setName] = useState('');
  const [typed, setTyped] = useState('');
  const [role, setRole] = useState<Role>('mod');
  // Has to belong to the role above, because RolePicker judges the two together to tell a preset
  // from a custom mix.
  const [permissions, setPermissions] = useState(ROLE_PERMISSIONS.mod);
  const [error, setError] = useState('');
  const [isSending, setSending] = useState(false);
  const email = typed.trim();
  const isEmail = EMAIL_PATTERN.test(email);

  async function submit() {
    // Stops a second submit from sending another invite while the first is under way.
    if (isSending) return;
    if (!isEmail) return setError(t('Type their email address, like {example}.', { example: EXAMPLE }));
    if (needsName && !name.trim()) {
      return setError(t('Add your name first, so they know whose stream it is.'));
    }
    setError('');
    setSending(true);
    try {
      // The name goes first, so if saving it fails no invite is sent. If only the invite fails,
      // needsName still holds and a retry sends the name again.
      if (needsName) await changeTeam('name', { name: name.trim() });
      onInvited(await changeTeam('invite', { email, role, perms: permissions }), email);
    } catch (failure) {
      // What was typed and switched stays in place, so the same invite can be tried again.
      setError((failure as Error).message);
    }
    setSending(false);
  }

  return (
    <>
      <SectionCard
        title={t('Invite a teammate')}
        hintInline={t('They get seat {n}, and help from their own account.', { n: seat })}
      >
        <Form className="sd-stack team-invite" noValidate onSubmit={submit}>
          {needsName && (
            <Field
              label={t('Your name on their screen')}
              hintInline={t("So they know whose stream they're helping. They never see your email.")}
            >
              <input
                className="ui-input"
                maxLength={NAME_LENGTH}
                placeholder={t('Your streamer name')}
                value={name}
                onChange={({ target }) => {
                  setError('');
                  setName(target.value);
                }}
              />
            </Field>
          )}
          <Field label={t('Their email')}>
            <input
              className="ui-input"
              type="email"
              autoComplete="off"
              placeholder={EXAMPLE}
              value={typed}
              onChange={({ target }) => {
                setError('');
                setTyped(target.value);
              }}
            />
          </Field>
          <RolePicker
            role={role}
            permissions={permissions}
            disabled={isSending}
            onPick={next => {
              // The preset replaces the whole list, so switches flipped before picking a role are
              // lost.
              setRole(next);
              setPermissions(ROLE_PERMISSIONS[next]);
            }}
          />
          <Collapse show={error !== ''}>
            <FailureLine>{error}</FailureLine>
          </Collapse>
          <button type="submit" className="ui-btn" disabled={isSending}>
            <span>
              {isSending
                ? t('Sending…')
                : isEmail
                  ? t('Send invite to {email}', { email })
                  : t('Send invite')}
            </span>
          </button>
          <p className="sd-hint">{t('They get an email with a link to join.')}</p>
        </Form>
      </SectionCard>
      <PermissionPanel
        permissions={permissions}
        who={isEmail ? email : ''}
        busy={isSending ? 'invite' : ''}
        onSwitch={(id, on) => {
          // A falsy result means the flip was refused: the old list stays and only the toast
          // appears.
          const next = flipPermission(permissions, id, on);
          if (next) setPermissions(next);
          else toast.error(t('Leave at least one on.'));
        }}
      />
    </>
  );
}
