import { SCHEDULER_PLATFORMS, type SchedulerPlatform } from '#shared/contract/videoScheduler.ts';
import { SupabaseRefusal } from '../../../connectors/supabase.ts';
import { NotSetUp } from '../../../features/videoScheduler/index.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { reply } from '../../router.ts';
import type { Ground } from '../../wiring/ground.ts';

/** The request can't be carried out as it is. */
export class BadRequest extends Error {}

export const isSchedulerPlatform = (id: unknown): id is SchedulerPlatform =>
  SCHEDULER_PLATFORMS.some(known => known === id);

function statusOf(error: unknown) {
  if (error instanceof BadRequest) return 400;
  if (error instanceof NotSetUp) return 503;
  return error instanceof SupabaseRefusal ? error.status : 500;
}

/** The status says whose turn it is: the page's, the streamer's own project, or ours. */
export const createAnswering =
  ({ t }: Pick<Ground, 't'>) =>
  async <Told extends object>(run: () => Promise<Told> | Told) => {
    try {
      return { ok: true as const, ...(await run()) };
    } catch (error) {
      return reply(statusOf(error), { error: t(messageOf(error)) });
    }
  };
