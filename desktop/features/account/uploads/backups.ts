import { Readable } from 'node:stream';
import { pathPart } from '#shared/pathPart.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../connectors/cloudLink/index.ts';

interface Deps {
  cloud: Pick<CloudLink, 'forward' | 'open' | 'status'>;
  version: string;
  /** The settings without secrets, as a backup file in pieces. */
  write: () => AsyncIterable<unknown>;
  t: Translate;
}

const PATH = '/api/pc/backups';

/** The settings as the streamer's account keeps them for a new PC. A failure's message is for the streamer. */
export function createBackups({ cloud, version, write, t }: Deps) {
  function checked({ status, body }: { status: number; body: unknown }) {
    if (status === 200 && own(body, 'ok') === true) return body;
    throw new Error(toText(own(body, 'error')) || t('Sendaro Cloud answered {status}.', { status }));
  }

  /** The file may hold megabytes of pictures: it is never held as one text. */
  async function* content() {
    yield `{"version":${JSON.stringify(version)},"backup":`;
    yield* write();
    yield '}';
  }

  return {
    async save() {
      if (!cloud.status().signedIn) {
        throw new Error(t('Sign in to Sendaro first (Platforms, in the top bar).'));
      }
      const answer = await cloud.forward({
        method: 'POST',
        path: '/api/pc/backup',
        file: Readable.toWeb(Readable.from(content(), { objectMode: false })) as ReadableStream,
        headers: { 'content-type': 'application/json' },
      });
      const saved = checked(answer);
      /** `same`: the account had these settings already. */
      return { id: toText(own(saved, 'id')), same: own(saved, 'same') === true };
    },

    async list() {
      const answer = checked(await cloud.forward({ method: 'GET', path: PATH }));
      return itemsOf(own(answer, 'backups')).map(backup => ({
        id: toText(own(backup, 'id')),
        createdAt: toText(own(backup, 'createdAt')),
        pcName: toText(own(backup, 'pcName')),
      }));
    },

    /** The account's answer as it comes: `{ ok, backup }`. */
    async open(id: string): Promise<ReadableStream> {
      const path = `${PATH}/${pathPart(id)}?json=1`;
      const answer = await cloud.open({ method: 'GET', path, isSlow: true });
      if (answer.status !== 200 || !answer.body) {
        checked({ status: answer.status, body: await answer.json().catch(() => null) });
      }
      return answer.body!;
    },
  };
}
export type Backups = ReturnType<typeof createBackups>;
