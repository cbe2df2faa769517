import { holdsKeyId, KEY_SIGN } from '#shared/keyId.ts';
import { t } from '../../i18n/index.ts';
import { MutedText } from './layout.tsx';

/** Below texts in which something stands for saved keys: where they go. Nothing where there is none. */
export const SavedKeyHint = ({ texts }: { texts: readonly string[] }) =>
  texts.some(holdsKeyId) ? (
    <MutedText>
      {t(
        '{sign} stands for a key that you have saved. It is only sent to the website that it was saved for: for another one, enter it again.',
        { sign: KEY_SIGN },
      )}
    </MutedText>
  ) : null;
