/*
 * Hands out connections to the streamer's database and storage, built from the videoScheduler
 * section of the settings. The section is read anew at each call, so changed keys count from the
 * next database() or storage() on. Those two throw NotSetUp while keys are missing; useDatabase
 * and useStorage go the other way, trying new keys first and then saving them through change.
 */
import type { SchedulerSettings } from '#shared/contract/videoScheduler.ts';
import { msg } from '#shared/msg.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { isObject, toText } from '#shared/settings/rules.ts';
import type { R2, R2Account } from '../../connectors/r2.ts';
import type { Supabase } from '../../connectors/supabase.ts';
import type { Store } from '../../store/index.ts';

/** Where an older install without a zone posts. */
const OLD_ZONE = 'America/New_York';

const NO_DATABASE = msg('Supabase not configured. Add your project in Video Scheduler → Settings.');
const NO_STORAGE = msg('Cloudflare R2 not configured. Add your keys in Video Scheduler → Settings.');

/** The streamer must set something up first. */
export class NotSetUp extends Error {}

interface Deps {
  store: Pick<Store, 'settings'>;
  /** As the app's own pages save. */
  save(section: Store['settings']['videoScheduler']): void;
  connect: {
    database(project: { url: string; key: string }): Supabase;
    storage(account: R2Account): R2;
  };
}
type Section = Store['settings']['videoScheduler'];

/** The streamer's own database and storage. Each is tried before it is kept. */
export function createAccount({ store, save, connect }: Deps) {
  const section = () => store.settings.videoScheduler;
  /** The section is stored whole. */
  const change = (fields: Partial<Section>) => save({ ...section(), ...fields });
  // Anything saved that isn't an object counts as no settings at all. Single fields may still be
  // missing, so callers need their own fallback, as zone has.
  const settings = () =>
    (isObject(section().settings) ? section().settings : {}) as Partial<SchedulerSettings>;
  const hasDatabase = () => Boolean(section().supabaseUrl && section().supabaseKey);
  // The public URL isn't asked for: storage counts as set up without it.
  const hasStorage = () => {
    const { r2AccountId, r2AccessKeyId, r2SecretAccessKey, r2BucketName } = section();
    return Boolean(r2AccountId && r2AccessKeyId && r2SecretAccessKey && r2BucketName);
  };

  function storageAccount(): R2Account {
    const { r2AccountId, r2AccessKeyId, r2SecretAccessKey, r2BucketName, r2PublicUrl } = section();
    return {
      accountId: r2AccountId,
      accessKeyId: r2AccessKeyId,
      secretAccessKey: r2SecretAccessKey,
      bucketName: r2BucketName,
      publicUrl: r2PublicUrl,
    };
  }

  return {
    section,
    settings,
    zone: () => settings().timezone || OLD_ZONE,
    hasDatabase,
    hasStorage,
    storageAccount,
    database() {
      if (!hasDatabase()) throw new NotSetUp(NO_DATABASE);
      return connect.database({ url: section().supabaseUrl, key: section().supabaseKey });
    },
    storage() {
      if (!hasStorage()) throw new NotSetUp(NO_STORAGE);
      return connect.storage(storageAccount());
    },
    // The order is the safeguard: when the trial call rejects, change is never reached, the error
    // goes to the caller and the former project stays saved. useStorage works the same way.
    async useDatabase(url: string, key: string) {
      await connect.database({ url, key }).settings();
      change({ supabaseUrl: url, supabaseKey: key });
    },
    async useStorage(account: R2Account) {
      await connect.storage(account).test();
      change({
        r2AccountId: account.accountId,
        r2AccessKeyId: account.accessKeyId,
        r2SecretAccessKey: account.secretAccessKey,
        r2BucketName: account.bucketName,
        r2PublicUrl: account.publicUrl,
      });
    },
    // Merges one level deep: fields not named stay as they are, but a nested object is replaced
    // whole.
    changeSettings: (fields: object) =>
      change({ settings: { ...section().settings, ...fields } as Section['settings'] }),
  };
}
export type SchedulerAccount = ReturnType<typeof createAccount>;

/** What pages see of a secret. */
export const masked = (secret: unknown) => (toText(secret) ? SECRET_MASK : '');
