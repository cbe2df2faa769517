/*
 * Judges from a service's status whether its token is refused, ending or fine, and keeps the
 * notices in line with that. Looks come from the hourly timer for every dialled service, and from
 * outside for a single one when its status changes. The list of troubles uses the same judgement
 * but tells no notice. Nothing about a service is remembered here, so each answer rests on the
 * status of that moment.
 */
import type { TipFeedStatus } from '#shared/contract/tips.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { dialsOut, type LiveTipService, TIP_SERVICE_IDS, TIP_SERVICES } from '#shared/tipServices.ts';
import type { Tell } from '../../hub/index.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';

const DAY_MS = 86_400_000;
const SOON_MS = 7 * DAY_MS;
const LOOK_MS = 3_600_000;

const TROUBLES = {
  refused: {
    title: msg("Tips from {service} don't come in"),
    body: msg(
      '{service} no longer accepts the token that you gave Sendaro. Open Platforms, More platforms, {service} and paste a new one.',
    ),
  },
  ending: {
    title: msg('Your {service} token is about to run out'),
    body: msg(
      'In less than a week, tips from {service} stop coming in. Open Platforms, More platforms, {service} and paste a new token.',
    ),
  },
};
type Trouble = keyof typeof TROUBLES;
const KINDS = Object.keys(TROUBLES) as Trouble[];

interface Deps {
  statusOf: (service: LiveTipService) => TipFeedStatus;
  /** Dials anew: a service may go on for a while with a token that has run out, or say nothing more. */
  renew: () => void;
  tell: Tell;
  t: Translate;
}

function troubleOf({ state, error, expiresAt }: TipFeedStatus): Trouble | null {
  // The error counts as well as the state, so a service that is already retrying after a refusal
  // is still seen as refused.
  if (state === 'bad_token' || error === 'bad_token') return 'refused';
  // An expiresAt of 0 is no known end. With 6 days left the token is ending, with 8 it isn't; one
  // already past its end stays "ending" until the service refuses it.
  return state !== 'off' && expiresAt > 0 && expiresAt - Date.now() < SOON_MS ? 'ending' : null;
}

/** Says when a service has turned the streamer's token down, or soon will: tips would stop without a word. */
export function createTokenWatch({ statusOf, renew, tell, t }: Deps) {
  let timer: NodeJS.Timeout | undefined;

  const wordsOf = (service: LiveTipService, trouble: Trouble) => {
    const values = { service: TIP_SERVICES[service].name };
    return { title: t(TROUBLES[trouble].title, values), body: t(TROUBLES[trouble].body, values) };
  };

  function look(service: LiveTipService) {
    const status = statusOf(service);
    const trouble = troubleOf(status);
    // It says nothing about the token.
    if (trouble !== 'refused' && ['connecting', 'retrying'].includes(status.state)) return;
    // Takes back what no longer holds. When an ending token gets refused, the "ending" notice goes
    // before the other is told. These keys must match the dedupKey below, or old notices would
    // stay.
    for (const kind of KINDS) if (kind !== trouble) tell('noticeSettled', `tips_${kind}:${service}`);
    if (!trouble) return;
    tell('notice', {
      ...SIGN_IN_NOTICE,
      ...wordsOf(service, trouble),
      link: { connections: service },
      dedupKey: `tips_${trouble}:${service}`,
      cooldownMs: DAY_MS,
    });
  }

  const services = TIP_SERVICE_IDS.filter(dialsOut);

  return {
    look,
    /** For the check before a stream. */
    troubles: () =>
      services.flatMap(service => {
        // Unlike look, this also judges a service that is just connecting, by the expiresAt in its
        // status.
        const trouble = troubleOf(statusOf(service));
        return trouble ? [{ isOver: trouble === 'refused', ...wordsOf(service, trouble) }] : [];
      }),
    start() {
      // unref keeps this timer from holding the process open. Only the latest timer is kept, so
      // call stop before another start.
      timer = setInterval(() => {
        const hasEnded = ({ state, expiresAt }: TipFeedStatus) =>
          state === 'connected' && expiresAt > 0 && expiresAt < Date.now();
        // Comes before the looks, so that a refusal which shows at once is told in the same round.
        // One call serves all services, however many tokens have ended.
        if (services.some(service => hasEnded(statusOf(service)))) renew();
        for (const service of services) look(service);
      }, LOOK_MS).unref();
    },
    // Does no harm before start, as clearInterval takes undefined.
    stop: () => clearInterval(timer),
  };
}
