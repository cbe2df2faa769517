/*
 * Draws the button that disconnects a platform and passes the answer to `onDone`. A sign-in held
 * by the account asks for a second click first, since it goes from the website and other PCs as
 * well; one held on this PC goes at the first click. Both variants run the same `press`.
 */
import { ConfirmButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { orToast } from '../orToast.ts';

interface DisconnectButtonProps<Answer> {
  /** The platform's name. */
  label: string;
  /** The sign-in is the account's, and goes from the website and every other PC too. */
  fromAccount?: boolean;
  disconnect: () => Promise<Answer>;
  onDone: (answer: Answer) => void;
}

export function DisconnectButton<Answer>({
  label,
  fromAccount = false,
  disconnect,
  onDone,
}: DisconnectButtonProps<Answer>) {
  async function press() {
    const answer = await orToast(disconnect(), t("Couldn't reach the app to disconnect {label}.", { label }));
    // `onDone` runs only for a truthy answer, so a `disconnect` that succeeds with nothing to
    // return would go unnoticed by the caller.
    if (answer) onDone(answer);
  }
  if (!fromAccount) {
    return (
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={press}>
        {t('Disconnect')}
      </button>
    );
  }
  return (
    <ConfirmButton
      className="ui-btn-ghost ui-btn-sm"
      title={t('Disconnect {label} from your Sendaro account: the website and your other PCs too', { label })}
      confirmTitle={t('Click again to disconnect it everywhere')}
      confirmContent={t('Disconnect everywhere?')}
      onConfirm={press}
    >
      {t('Disconnect')}
    </ConfirmButton>
  );
}
