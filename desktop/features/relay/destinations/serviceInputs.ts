/*
 * Asks a video service to make a live stream, and turns its answer into the key and server of a
 * destination. What differs between the services stands in one table: their fields, request, and
 * where the answer holds the key or the reason for a refusal. The function that
 * createServiceInputs returns runs the same steps for both: check the input, ask, read the answer,
 * and return the patch without its credentials.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { presetOf } from '#shared/relay/presets.ts';
import { itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import type { ServiceAddresses } from '../../../connectors/serviceAddresses.ts';
import { askOutside, type OutsideAnswer } from '../../../lib/outside.ts';

type Addresses = Pick<ServiceAddresses, 'mux' | 'cloudflare'>;

/** The answer's member, however deep it stands. */
const at = (body: unknown, ...names: string[]) =>
  names.reduce<unknown>((value, name) => own(value, name), body);

interface Service {
  /** What the streamer types in, once. */
  fields: readonly [string, string];
  /** Why it can't be right, before anything is sent. */
  refuses?(id: string): string | false;
  ask(addresses: Addresses, id: string, secret: string): Promise<OutsideAnswer>;
  /**
   * An empty text means that no key was made, whatever the status says.
   */
  key(answer: OutsideAnswer): string;
  server?(answer: OutsideAnswer): string;
  notAccepted: string;
  /** With {detail}. */
  notMade: string;
  detail(answer: OutsideAnswer): string;
}

const SERVICES: Record<'mux' | 'cloudflare', Service> = {
  mux: {
    fields: ['tokenId', 'tokenSecret'],
    // Basic authorization takes the two fields joined by a colon, in base64.
    ask: ({ mux }, id, secret) =>
      askOutside(`${mux}/video/v1/live-streams`, {
        method: 'POST',
        headers: { authorization: `Basic ${Buffer.from(`${id}:${secret}`).toString('base64')}` },
        json: { playback_policy: ['public'], new_asset_settings: { playback_policy: ['public'] } },
      }),
    key: ({ body }) => toText(at(body, 'data', 'stream_key')),
    notAccepted: msg("Mux didn't accept that access token. It needs Mux Video read and write."),
    notMade: msg("Mux didn't make a live stream: {detail}"),
    // The messages are joined into one sentence; without them, the error's type has to do.
    detail: ({ body }) =>
      itemsOf(at(body, 'error', 'messages'))
        .map(toText)
        .join(' ') || toText(at(body, 'error', 'type')),
  },
  cloudflare: {
    fields: ['accountId', 'apiToken'],
    // False where the id fits. The id becomes part of the request's path, so something like "../1"
    // must not get that far.
    refuses: id =>
      !/^[0-9a-f]{32}$/i.test(id) &&
      msg(
        "That isn't a Cloudflare account ID (32 letters and numbers, on the right side of your Cloudflare dashboard).",
      ),
    ask: ({ cloudflare }, id, secret) =>
      askOutside(`${cloudflare}/client/v4/accounts/${id}/stream/live_inputs`, {
        method: 'POST',
        headers: { authorization: `Bearer ${secret}` },
        json: { meta: { name: 'Sendaro' }, recording: { mode: 'automatic' } },
      }),
    // The body's own success decides as well, so a failed answer gives no key even where the
    // status is fine.
    key: ({ body }) =>
      own(body, 'success') === true ? toText(at(body, 'result', 'rtmps', 'streamKey')) : '',
    server: ({ body }) => toText(at(body, 'result', 'rtmps', 'url')),
    notAccepted: msg(
      "Cloudflare didn't accept that API token. It needs Stream edit access for this account.",
    ),
    notMade: msg("Cloudflare didn't make a live input: {detail}"),
    // Only the first error is told. With an empty list there is no message, and the status takes
    // its place.
    detail: ({ body }) => toText(own(itemsOf(own(body, 'errors'))[0], 'message')),
  },
};

/** Has a video service make a stream key. The credentials are used for this one request, and kept nowhere. */
export function createServiceInputs({ addresses, t }: { addresses: Addresses; t: Translate }) {
  // Taking createWith out of the patch here is what keeps the credentials out of the result.
  return async ({ createWith, ...patch }: Members): Promise<Members> => {
    const platform = toText(patch.platform);
    if (platform !== 'mux' && platform !== 'cloudflare') {
      throw new Error(t("This platform can't make a stream key by itself. Paste one instead."));
    }
    const service = SERVICES[platform];
    // Trimmed before the test for emptiness, so a field of blanks counts as not filled in.
    const [id, secret] = service.fields.map(name => toText(own(createWith, name)).trim()) as [string, string];
    if (!id || !secret) throw new Error(t('Fill in both fields first.'));
    const refusal = service.refuses?.(id);
    if (refusal) throw new Error(t(refusal));

    const answer = await service.ask(addresses, id, secret);
    const { ok, status } = answer;
    // Comes before the key is looked for, so that wrong credentials get their own sentence and not
    // the general one.
    if (status === 401 || status === 403) throw new Error(t(service.notAccepted));
    const key = service.key(answer);
    // The key may be missing although the status is fine, so both are tested.
    if (!ok || !key) throw new Error(t(service.notMade, { detail: service.detail(answer) || status }));
    // The address from the answer comes first; the preset's fills in where the service has none to
    // read or it is empty.
    return { ...patch, key, server: service.server?.(answer) || presetOf(platform).server };
  };
}
