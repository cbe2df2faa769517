/** The video scheduler's sign-ins. Its posts and tags live in its own database. */
import { group, type Rule, text, when } from './rules.ts';

export const videoScheduler = {
  supabaseUrl: '',
  supabaseKey: '',
  r2AccountId: '',
  r2AccessKeyId: '',
  r2SecretAccessKey: '',
  r2BucketName: '',
  r2PublicUrl: '',
  settings: {
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC',
    contentCategory: 'gaming',
    defaultAutoSchedule: true,
    claudeApiKey: '',
  },
};

const anyObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Always the whole section: a text that isn't sent is stored empty, so callers send the stored ones along. */
export const sanitizeVideoScheduler: Rule<object | undefined> = when(
  anyObject,
  group({
    supabaseUrl: text(500),
    supabaseKey: text(500),
    r2AccountId: text(200),
    r2AccessKeyId: text(200),
    r2SecretAccessKey: text(500),
    r2BucketName: text(100),
    r2PublicUrl: text(500),
    settings: value => (anyObject(value) ? value : {}),
  }),
);
