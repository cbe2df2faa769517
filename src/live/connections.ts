import { t } from '../i18n/index.ts';
import { apiPostWithToast } from '../services/api.ts';
import type { Slices } from './slice.ts';
import { tryChange } from './tryChange.ts';
import type { Live } from './values.ts';

type Connections = Live['connections'];

/** Saves what a platform's connection reads, or its switch. False when that failed, of which the streamer is told. */
export const createUpdateConnection =
  ({ connections }: Pick<Slices<Live>, 'connections'>) =>
  <Platform extends keyof Connections>(platform: Platform, patch: Partial<Connections[Platform]>) =>
    tryChange<Connections[Platform]>(
      {
        now: () => connections.now()[platform],
        set: fields => connections.set({ ...connections.now(), [platform]: fields }),
      },
      patch,
      async () => {
        const answer = await apiPostWithToast('POST /api/connections', {
          body: { [platform]: patch },
          failMessage: t('That change was not saved'),
        });
        return answer?.connections[platform];
      },
    );
