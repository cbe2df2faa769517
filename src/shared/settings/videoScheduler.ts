/** The video scheduler's sign-ins. Its posts and tags live in its own database. */
import { group, strict, text } from './rules.ts';

const anyObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

const clean = group({
  supabaseUrl: text(500),
  supabaseKey: text(500),
  r2AccountId: text(200),
  r2AccessKeyId: text(200),
  r2SecretAccessKey: text(500),
  r2BucketName: text(100),
  r2PublicUrl: text(500),
  settings: value => (anyObject(value) ? value : {}),
});

/** Always stored whole: a text that isn't sent is stored empty, so callers send the stored ones along. */
export const videoScheduler = strict(value => (anyObject(value) ? clean(value) : undefined), {
  ...clean({}),
  settings: {
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC',
    contentCategory: 'gaming',
    defaultAutoSchedule: true,
    claudeApiKey: '',
  },
});
