/*
 * Sets up Ko-fi tips: the address to paste at Ko-fi, the verification token, the accepted events
 * and a test tip. KofiAddress fetches the address and, when there is none, explains what stands in
 * the way or offers another route. KofiSetup sends both the token and the event ticks through the
 * save from useSaveKofi. The test button gives way to UnlockTests while production mode is on.
 */
import { msg } from '#shared/msg.ts';
import { Field, SecretInput, Tick } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { canSignInToAccount, openAccountSignIn } from '../../../components/nav/accountPage.ts';
import { sendTest, UnlockTests } from '../../../components/testMode/index.ts';
import { CopyField } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { usePanel } from '../../../live/panel.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { apiRead } from '../../../services/api.ts';
import { tell } from '../../../services/pageEvents.ts';
import { useMask } from '../../streamerMode/index.ts';
import { useSaveKofi } from '../kofi.ts';
import { TunnelGuide } from '../more/TunnelGuide.tsx';
import type { SetupProps } from '../panel.ts';
import { Press, PressForm } from './parts.tsx';

/**
 * The keys are field names of the kofi settings: they read the current state and name the field to
 * save, so renaming one here breaks its tick. Their order is the order on screen.
 */
const EVENTS = {
  acceptDonation: msg('Donations'),
  acceptSubscription: msg('Subs'),
  acceptShopOrder: msg('Shop'),
  acceptCommission: msg('Commissions'),
} as const;
type EventSwitch = keyof typeof EVENTS;

/**
 * Used when the request itself fails. signedIn is true so that the streamer is told to check the
 * internet instead of being asked to sign in, which wouldn't help.
 */
const UNREACHABLE = { url: '', signedIn: true, error: 'unreachable' };

/** Where Ko-fi sends the streamer's tips. */
function KofiAddress({ panel: { close } }: SetupProps) {
  const mask = useMask('link');
  const { value, error: failure } = usePanel(() => apiRead('GET /api/kofi/address'), {});
  // It may be asked for on the PC alone.
  if (failure && isRemoteMode) return <p className="sd-hint">{failure.message}</p>;
  // A value wins over a failure, and a failure becomes UNREACHABLE. With neither, the request is
  // still running and the waiting text shows.
  const answer = value ?? (failure && UNREACHABLE);
  if (!answer) return <p className="sd-hint">{t('Getting your Ko-fi address…')}</p>;
  const { url, signedIn, error } = answer;
  // An address is shown whatever signedIn and error say. Only the display is masked; the field
  // still gets the full address as its value.
  if (url) {
    return (
      <div className="sd-field">
        <CopyField label={t('Your Ko-fi address')} value={url} display={mask(url)} />
        <span className="sd-hint">
          {t(
            'In Ko-fi, open More, then API, and paste it as the Webhook URL. Tips show while this app is open.',
          )}
        </span>
      </div>
    );
  }
  // Signed in, yet without an address: just "old cloud" has a text of its own, and other errors,
  // "unreachable" among them, get the general one.
  if (signedIn) {
    return (
      <p className="sd-hint" role="status">
        {error === 'old cloud'
          ? t("Ko-fi tips through Sendaro's website aren't switched on yet. Open this again later.")
          : t(
              "Couldn't get your Ko-fi address from Sendaro's website right now. Check your internet, then open this again.",
            )}
      </p>
    );
  }
  // With no account to sign in to, Ko-fi has to reach this app directly, so the guide covers a
  // tunnel to the webhook path.
  if (!canSignInToAccount()) {
    return (
      <>
        <TunnelGuide service="Ko-fi" path="/api/webhooks/kofi" />
        <p className="sd-hint">{t('In Ko-fi, open More, then API, and paste it as the Webhook URL.')}</p>
      </>
    );
  }
  return (
    <div className="platforms-note">
      <p className="sd-hint">
        {t(
          "Sign in to Sendaro to get your Ko-fi address. Tips go to Sendaro's website first and then straight to this app.",
        )}
      </p>
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        onClick={() => {
          // Closed first, as the sign-in takes over from here; the callback names kofi so that the
          // connections can reopen at this platform.
          close();
          openAccountSignIn(() => tell('sendaro:open-connections', { platform: 'kofi' }));
        }}
      >
        {t('Sign in')}
      </button>
    </div>
  );
}

export function KofiSetup({ panel }: SetupProps) {
  // The typed token belongs to the panel, so emptying it goes through setKofiToken and not through
  // local state.
  const { kofi, kofiToken, setKofiToken } = panel;
  const isLocked = useSetting('productionMode');
  const save = useSaveKofi();
  const verificationToken = kofiToken.trim();

  async function saveToken() {
    // The field is emptied only when save answers with a truthy value, so a token that wasn't
    // saved needn't be pasted again.
    if (await save({ verificationToken })) setKofiToken('');
  }
  async function test() {
    // The toast depends on the answer of sendTest: a falsy one ends here without claiming that a
    // tip was sent.
    if (await sendTest({ path: '/api/kofi/test', live: isLocked, what: t('the Ko-fi test') })) {
      toast(t('Test tip sent to your alerts.'), 'info');
    }
  }

  // Ticks save at once and send just their own field: unticking Shop sends { acceptShopOrder:
  // false }, which carries neither the other switches nor a token still being typed.
  return (
    <>
      <KofiAddress panel={panel} />
      <Field
        label={t('Verification token')}
        hintInline={t(
          'In Ko-fi, open More, then API, then Advanced, and copy the Verification Token. It makes sure tips really come from Ko-fi.',
        )}
      >
        <PressForm className="platforms-inline">
          <SecretInput
            saved={kofi.tokenConfigured}
            value={kofiToken}
            onChange={setKofiToken}
            placeholder={t('paste token')}
          />
          <Press submits run={saveToken} disabled={!verificationToken}>
            {t('Save')}
          </Press>
        </PressForm>
      </Field>
      <fieldset className="sd-ticks">
        <legend className="ui-label">{t('Accept these events')}</legend>
        {(Object.keys(EVENTS) as EventSwitch[]).map(name => (
          <Tick
            key={name}
            label={t(EVENTS[name])}
            checked={kofi[name]}
            onChange={on => save({ [name]: on })}
          />
        ))}
      </fieldset>
      {isLocked ? (
        <UnlockTests />
      ) : (
        <Press className="ui-btn-secondary" run={test}>
          {t('Send a test tip')}
        </Press>
      )}
    </>
  );
}
