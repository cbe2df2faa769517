/*
 * Shows how far a webhook trigger's link has come, as a pill on the card's line and, in the opened
 * card, with the means to copy or renew it. The secret in the params decides: empty means no link,
 * the mask means a link that can't be shown again, and other text is a new secret that can still
 * be copied. Making a link writes a new secret through onChange, which leads back to the copy
 * field.
 */
import { SECRET_MASK } from '#shared/secretMask.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { ConfirmButton, MutedText, StatusPill } from '../../../components/controls/index.ts';
import { CopyField } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { useStreamerMode } from '../../streamerMode/index.ts';
import { newWebhookSecret } from '../actions.ts';

interface WebhookLinkProps {
  trigger: ActionTrigger;
  onChange: (trigger: ActionTrigger) => void;
}

const isNew = (secret: string) => secret !== '' && secret !== SECRET_MASK;

/** On a closed card: what was imported or copied has no link yet, or one that no app knows. */
export function LinkPill({ trigger }: Pick<WebhookLinkProps, 'trigger'>) {
  const secret = toText(trigger.params.secret);
  if (secret === '') return <StatusPill tone="warning">{t('No link yet')}</StatusPill>;
  // For a masked secret this is false, which React draws as nothing: the link is set up and needs
  // no pill.
  return isNew(secret) && <StatusPill tone="accent">{t('New link')}</StatusPill>;
}

/** The address that another app calls. Its secret is shown only while it is new. */
export function WebhookLink({ trigger, onChange }: WebhookLinkProps) {
  const { hidden } = useStreamerMode();
  // Trimmed, so a name made of spaces counts as none and stray spaces don't get into the link.
  const slug = toText(trigger.params.slug).trim();
  const secret = toText(trigger.params.secret);
  const renew = () => onChange({ ...trigger, params: { ...trigger.params, secret: newWebhookSecret() } });

  // The name is part of the address, so there is no link to show without it, even if a secret is
  // stored.
  if (!slug) {
    return <MutedText>{t('Type a name for the link first, such as: doorbell')}</MutedText>;
  }
  if (isNew(secret)) {
    // The name is typed freely and has to be encoded: "front door" becomes "front%20door". The
    // secret is inserted as it is.
    const link = `${PC_ORIGIN}/api/actions/webhook/${encodeURIComponent(slug)}?token=${secret}`;
    // The key changes with streamer mode, so the copy field is mounted afresh and keeps no state
    // from before the switch.
    return (
      <>
        <CopyField
          key={String(hidden)}
          label={t('Link for the other app (POST)')}
          value={link}
          secret={hidden}
        />
        <MutedText>
          {t(
            'Copy it now: its secret part is hidden the next time you open the app. Whoever has the link can start this action.',
          )}
        </MutedText>
      </>
    );
  }
  // What remains is the mask or an empty secret. Replacing a link takes a second click, as the old
  // one is lost; a first link has nothing to lose.
  return (
    <>
      <MutedText>
        {secret
          ? t('The link is set up. Its secret part is hidden. If you need the link again, make a new one.')
          : t('This trigger has no link yet.')}
      </MutedText>
      {secret ? (
        <ConfirmButton
          className="ui-btn-secondary ui-btn-sm"
          confirmContent={t('Click again: the old link stops working')}
          onConfirm={renew}
        >
          {t('Make a new link')}
        </ConfirmButton>
      ) : (
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={renew}>
          {t('Make the link')}
        </button>
      )}
    </>
  );
}
