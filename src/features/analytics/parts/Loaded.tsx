import type { ReactNode } from 'react';
import { MutedText, TryAgainNotice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { Asked } from '../useAsked.ts';

/** Why something isn't there, and the way to try again. */
export const CouldntLoad = ({
  error,
  isAsking,
  ask,
}: Omit<Asked<unknown>, 'value' | 'error'> & { error: Error }) => (
  <TryAgainNotice isAsking={isAsking} onRetry={() => ask()}>
    {t("Couldn't load: {error}", { error: error.message })}
  </TryAgainNotice>
);

interface LoadedProps<Value> {
  of: Asked<Value>;
  /** While the first answer is on its way. */
  waiting?: ReactNode;
  children: (value: Value) => ReactNode;
}

/** Draws an answer once it is there. One that stays away never looks like an empty one. */
export function Loaded<Value>({ of, waiting = t('Loading…'), children }: LoadedProps<Value>) {
  if (of.value !== null) return children(of.value);
  if (of.error) return <CouldntLoad {...of} error={of.error} />;
  return typeof waiting === 'string' ? <MutedText center>{waiting}</MutedText> : waiting;
}
