import type { Broadcast } from '#shared/contract/index.ts';
import type { PollState } from '#shared/contract/polls.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Emit } from '../../../hub/index.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import type { PersonOf } from '../../../platforms/index.ts';
import type { Store } from '../../../store/index.ts';
import { createBoard } from './board.ts';
import { createChatPoll } from './chatPoll.ts';
import { createTwitchMirror } from './twitchMirror.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  keeper: Keeper;
  broadcast: Broadcast;
  emit: Emit;
  personOf: PersonOf;
  /** In the language of the overlays. */
  t: Translate;
}

export function createPolls({ store, keeper, broadcast, emit, personOf, t }: Deps) {
  const board = createBoard(broadcast);
  const chat = createChatPoll({ store, keeper, board, emit, personOf, t });

  return {
    start: chat.load,
    startChatPoll: chat.start,
    /** False when none is running. The reason is "timer", "manual" or "action". */
    endChatPoll: chat.end,
    processChat: chat.count,
    /** Twitch's own polls and predictions, by their subscription type. */
    onTwitchEvent: createTwitchMirror({ board, emit }),
    getState: (): PollState => board.state,
    /** Ends with the last write. */
    stop() {
      board.stop();
      chat.stop();
    },
  };
}
export type Polls = ReturnType<typeof createPolls>;
