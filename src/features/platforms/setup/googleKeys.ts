import { t } from '../../../i18n/index.ts';

export const ID_END = '.apps.googleusercontent.com';
export const SECRET_START = 'GOCSPX-';

const isId = (text: string) => text.endsWith(ID_END);
const isSecret = (text: string) => text.startsWith(SECRET_START);

interface GoogleKeys {
  clientId: string;
  clientSecret: string;
}

/** Google shows the two beside each other, and each ends up in the other's box: their form tells which is which. */
export const sortGoogleKeys = ({ clientId, clientSecret }: GoogleKeys): GoogleKeys =>
  isSecret(clientId) && isId(clientSecret)
    ? { clientId: clientSecret, clientSecret: clientId }
    : { clientId, clientSecret };

/** What stands in the wrong box, in a sentence; empty when nothing does. */
export function wrongGoogleKey({ clientId, clientSecret }: GoogleKeys): string {
  if (isId(clientSecret)) {
    return t('The box for the secret holds a Client ID. The secret begins with {beginning}.', {
      beginning: SECRET_START,
    });
  }
  if (clientId === '' || isId(clientId)) return '';
  return isSecret(clientId)
    ? t('The box for the Client ID holds the secret. The Client ID ends in {ending}.', { ending: ID_END })
    : t("That isn't a whole Client ID: it ends in {ending}.", { ending: ID_END });
}
