import type { ShownMessage } from '#shared/contract/hub.ts';
import { loginKey } from '#shared/viewerNames.ts';
import { type PersonOf, viewerNamed, viewerOf } from '../../platforms/index.ts';

/** Whose words are to be spoken. */
export interface Writer {
  platform: string;
  user: string;
  /** The line that the viewer wrote. An outside tool knows a name at most. */
  sender?: Partial<ShownMessage>;
}

/** Answers with one key for each person, under whichever nickname they write. */
export const createWriterKey =
  (personOf: PersonOf) =>
  ({ platform, user, sender }: Writer) =>
    personOf((sender && viewerOf({ ...sender, platform })) || viewerNamed(platform, loginKey(user)));
export type WriterKey = ReturnType<typeof createWriterKey>;
