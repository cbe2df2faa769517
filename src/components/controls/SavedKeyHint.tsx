import { SECRET_MASK } from '#shared/secretMask.ts';
import { t } from '../../i18n/index.ts';
import { MutedText } from './layout.tsx';

/** Below texts in which saved keys stand masked: where they go. Nothing where there is none. */
export const SavedKeyHint = ({ texts }: { texts: readonly string[] }) =>
  texts.some(text => text.includes(SECRET_MASK)) ? (
    <MutedText>
      {t('Saved keys are only sent to the website they were saved for. For another one, enter them again.')}
    </MutedText>
  ) : null;
