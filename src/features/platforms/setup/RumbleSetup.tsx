/*
 * Draws the Rumble part of the platform setup, which hangs on one saved link. The panel's status
 * picks the view: a checking line until there is a status, the link form while no link is saved,
 * and after that a state line with either a replacement form or a test button beside it. Saving
 * and removing both post to the API and store the status and connections that come back, so no
 * second request is needed to refresh them. A failed save is told inside the form, a failed
 * removal in a toast.
 */
import { useState } from 'react';
import type { RumbleStatus } from '#shared/contract/rumble.ts';
import { FailureLine, Form, SecretInput } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { sendTest } from '../../../components/testMode/index.ts';
import { ExternalLink } from '../../../components/widgets/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { usePage, useSetting } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { RUMBLE_LINK_PAGE } from '../outsidePages.ts';
import type { SetupProps } from '../panel.ts';
import { Press, StateLine, type Tone } from './parts.tsx';

/**
 * The order of the checks matters: the switch is asked first, so a status that is disabled and
 * also in error reads as off, not as a warning. The tone is more than a colour here, because
 * RumbleSetup picks its layout by it.
 */
function stateOf({ enabled, state, chats, error }: RumbleStatus): [Tone, string] {
  if (!enabled) return ['off', t('Off. Switch it on to show your Rumble chat.')];
  if (state === 'connecting') return ['busy', t('Checking your link…')];
  if (state === 'waiting_for_live') return ['ready', t('Ready: starts when you go live on Rumble')];
  // The error text that came with the status wins; an empty one falls back to the general
  // sentence.
  if (state === 'error') return ['warning', error || t("Rumble isn't answering right now.")];
  // A state not named above ends here, so the count below is built for 'connected' alone. With
  // chats at 1 the words are "Reading your live: 1 message so far".
  if (state !== 'connected') return ['off', t('Link saved')];
  const words = tp(
    chats,
    'Reading your live: {count} message so far',
    'Reading your live: {count} messages so far',
  );
  return ['good', words];
}

function LinkForm({ panel: { rumbleAnswer }, isReplacing }: SetupProps & { isReplacing: boolean }) {
  const { live } = usePage();
  const [typed, setTyped] = useState('');
  const [error, setError] = useState('');
  const [isSaving, setSaving] = useState(false);
  const url = typed.trim();

  async function save() {
    // Submitting a form doesn't have to go through its button, so the button's disabled condition
    // is repeated here. It stops an empty link and a second request while the first is under way.
    if (!url || isSaving) return;
    setSaving(true);
    try {
      const { status, connections } = await apiRequest('POST /api/rumble/link', { body: { url } });
      rumbleAnswer.set(status);
      live.connections.set(connections);
      // The box is emptied only after success. When the request fails, the pasted link stays and
      // can be corrected or sent again.
      setTyped('');
    } catch (failure) {
      setError((failure as Error).message || t('Could not save the link. Try again.'));
    }
    // Reached after success and failure alike, since the catch swallows the error; without it the
    // button would stay on "Saving…".
    setSaving(false);
  }

  return (
    <Form className="sd-stack" onSubmit={save}>
      <ol className="sd-steps">
        <li>
          {t("Copy the link from Rumble's Live Stream API page.")}{' '}
          <ExternalLink href={RUMBLE_LINK_PAGE}>{t('Open Rumble')} ↗</ExternalLink>
        </li>
        <li>{t('Paste it here:')}</li>
      </ol>
      <div className="platforms-inline">
        <SecretInput
          saved={false}
          value={typed}
          placeholder={t('Paste the link here')}
          ariaLabel={t('Rumble Live Stream API link')}
          onChange={text => {
            setTyped(text);
            setError('');
          }}
        />
        <button type="submit" className="ui-btn" disabled={!url || isSaving}>
          {isSaving ? t('Saving…') : isReplacing ? t('Replace link') : t('Save')}
        </button>
      </div>
      {error && <FailureLine>{error}</FailureLine>}
      <p className="sd-hint">{t('Keep the link private: it works like a password.')}</p>
    </Form>
  );
}

function RemoveLink({ panel: { rumbleAnswer } }: SetupProps) {
  const { live } = usePage();
  // Handles its own failure, so the promise that Press waits for is fulfilled either way and the
  // toast below is the one that tells of it.
  async function remove() {
    try {
      const { status, connections } = await apiRequest('POST /api/rumble/link/remove');
      rumbleAnswer.set(status);
      live.connections.set(connections);
    } catch {
      toast.error(t('Could not remove the link. Try again.'));
    }
  }
  return (
    <Press className="ui-btn-ghost ui-btn-sm" run={remove}>
      {t('Remove link')}
    </Press>
  );
}

function SendTest() {
  const live = useSetting('productionMode');
  async function send() {
    // The confirmation depends on a truthy result from sendTest; with a falsy one nothing is said
    // here.
    if (await sendTest({ path: '/api/simulate/rumble', live })) {
      toast(t('Test chat and rant sent to your overlays.'), 'info');
    }
  }
  return (
    <Press className="ui-btn-secondary ui-btn-sm" run={send}>
      {t('Send a test chat and rant')}
    </Press>
  );
}

export function RumbleSetup({ panel }: SetupProps) {
  const status = panel.rumble;
  if (!status) return <p className="sd-hint">{t('Checking Rumble…')}</p>;
  if (!status.linkSaved) {
    return (
      <>
        <p className="sd-hint">
          {t("Shows your Rumble chat, rants and follows. Sendaro can't post on Rumble.")}
        </p>
        <LinkForm panel={panel} isReplacing={false} />
      </>
    );
  }
  const [tone, words] = stateOf(status);
  // A warning comes from the error state, where a new link may be the cure, so the form takes the
  // place of the test button. The old link stays saved until a new one is accepted or it is
  // removed.
  if (tone === 'warning') {
    return (
      <>
        <StateLine tone={tone}>{words}</StateLine>
        <LinkForm panel={panel} isReplacing />
        <RemoveLink panel={panel} />
      </>
    );
  }
  return (
    <>
      <StateLine tone={tone}>{words}</StateLine>
      <div className="sd-line">
        <SendTest />
        <RemoveLink panel={panel} />
      </div>
      <p className="sd-hint">{t('Rants show up as tips in your alerts.')}</p>
    </>
  );
}
