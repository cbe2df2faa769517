/*
 * Registers the routes for chat polls, which `polls` runs, and for Twitch polls and predictions,
 * which go to Twitch. The handlers turn loose request bodies into the texts those calls take, and
 * every failure they handle is answered with a 400.
 */
import { itemsOf, toText } from '#shared/settings/rules.ts';
import type { TwitchActions } from '../../adapters/index.ts';
import type { Polls } from '../../features/widgets/polls/index.ts';
import type { Store } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  polls: Polls;
  twitch: Pick<TwitchActions, 'createPoll' | 'endPoll' | 'createPrediction' | 'endPrediction'>;
}

const texts = (options: unknown) => itemsOf(options).map(toText);

/** Twitch's own reason tells the streamer most. */
const failed = (error: Error) => reply(400, { error: error.message });

export function mountPollRoutes(route: Route, { store, polls, twitch }: Deps) {
  route('GET /api/polls', () => ({ ok: true, ...polls.getState(), config: store.settings.polls }));

  // A refusal is passed on whole, so the page gets whatever `startChatPoll` said about it, only
  // with status 400.
  route('POST /api/polls/chat/start', ({ body }) => {
    const started = polls.startChatPoll(body);
    return started.ok ? started : reply(400, started);
  });
  route('POST /api/polls/chat/end', () =>
    polls.endChatPoll() ? { ok: true } : reply(400, { error: 'no active chat poll' }),
  );

  // `failed` is the second argument of `then`, so it handles a rejected Twitch call. The duration
  // goes on just as the page sent it.
  route('POST /api/polls/twitch/start', ({ body: { question, options, durationSec } }) =>
    twitch
      .createPoll({ title: toText(question), choices: texts(options), durationSec })
      .then(poll => ({ ok: true, poll }), failed),
  );
  route('POST /api/polls/twitch/end', ({ body: { pollId, archive } }) =>
    twitch.endPoll(toText(pollId), Boolean(archive)).then(poll => ({ ok: true, poll }), failed),
  );
  route('POST /api/predictions/start', ({ body: { question, options, windowSec } }) =>
    twitch
      .createPrediction({ title: toText(question), outcomes: texts(options), windowSec })
      .then(prediction => ({ ok: true, prediction }), failed),
  );
  // Twitch identifies the outcome by its id, so the winner is sent as an id and not as its title.
  route('POST /api/predictions/end', ({ body: { predictionId, status, winningOutcomeId } }) =>
    twitch
      .endPrediction(toText(predictionId), toText(status), toText(winningOutcomeId))
      .then(prediction => ({ ok: true, prediction }), failed),
  );
}
