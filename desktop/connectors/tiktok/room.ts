import type { TikTokLiveConnection } from 'tiktok-live-connector';
import { whyInsecure } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isNumber, isText, own, toText } from '#shared/settings/rules.ts';

const ENDED = 4;

export interface Room {
  /** Empty for somebody who was never live. */
  id: string;
  /** Undefined where TikTok doesn't say. */
  live: boolean | undefined;
  /** Of the live; empty where TikTok doesn't say. */
  title: string;
}

function roomOf(info: unknown): Room {
  if (!own(info, 'user')) throw new Error('an answer without an account');
  const id = toText(own(own(info, 'user'), 'roomId'));
  const room = own(info, 'liveRoom');
  const status = own(room, 'status');
  if (!id || id === '0') return { id: '', live: false, title: '' };
  return { id, live: isNumber(status) ? status !== ENDED : undefined, title: toText(own(room, 'title')) };
}

/** The library's own question fails for whoever was never live. */
async function askApi({ webClient, uniqueId }: TikTokLiveConnection) {
  const asked = { ...webClient.clientParams, uniqueId, sourceType: '54' };
  const answer = await webClient.getJsonObjectFromTikTokApi('api-live/user/room/', asked);
  const { statusCode, message, data } = answer;
  if (statusCode) throw new Error(`${message} (${statusCode})`);
  return roomOf(data);
}

/** TikTok itself, by its API and else by its page. */
const tiktokSources = (connection: TikTokLiveConnection) => [
  () => askApi(connection),
  async () => roomOf(await connection.webClient.fetchRoomInfoFromHtml({ uniqueId: connection.uniqueId })),
];

const signingSource =
  ({ webClient, uniqueId }: TikTokLiveConnection) =>
  async (): Promise<Room> => {
    const { code, message, room_id, is_live } = await webClient.fetchRoomIdFromEuler({ uniqueId });
    if (code !== 200) throw new Error(`${message || 'no room'} (${code})`);
    return { id: room_id ?? '', live: is_live, title: '' };
  };

/** The first answer counts. Throws with every reason as `errors` when there is none. */
async function firstAnswer(sources: (() => Promise<Room>)[], failure: string): Promise<Room> {
  const errors: unknown[] = [];
  for (const ask of sources) {
    try {
      return await ask();
    } catch (error) {
      errors.push(error);
    }
  }
  const insecure = errors.map(error => whyInsecure(error, 'TikTok')).find(isText);
  throw new AggregateError(errors, insecure ?? failure);
}

export const findRoom = (connection: TikTokLiveConnection, t: Translate) =>
  firstAnswer(
    [...tiktokSources(connection), signingSource(connection)],
    t("TikTok doesn't say whether @{name} is live. Check your internet; Sendaro keeps trying.", {
      name: connection.uniqueId,
    }),
  );

/** Undefined when nobody can tell. The signing service isn't troubled with it: each answer costs allowance. */
export const isRoomLive = (connection: TikTokLiveConnection, id: string) =>
  firstAnswer(tiktokSources(connection), 'no answer').then(
    // Who starts again soon is live, but in another room.
    room => (room.id === id ? room.live : false),
    () => undefined,
  );
