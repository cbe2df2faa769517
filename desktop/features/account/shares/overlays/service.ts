import { type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../../connectors/cloudLink/index.ts';
import { bytesOf } from '../../../../lib/outside.ts';
import { overlayImages, type PictureFolder } from '../../../../media/index.ts';

/** The account keeps a picture for an hour after nothing names it any more. */
const KEPT_MS = 30 * 60_000;
const SETTINGS = '/api/overlay-settings';
const PICTURES = '/api/overlay-images';

interface Deps {
  cloud: Pick<CloudLink, 'forward' | 'open'>;
  pictures: PictureFolder;
}

/** The account's copy of the overlay settings. Pictures travel as files beside them. */
export function createOverlayService({ cloud, pictures }: Deps) {
  const sentAt = new Map<string, number>();

  /** Answers a status. 404: this service keeps pictures inside the settings. */
  async function sendPictures(values: Members) {
    for (const name of overlayImages.refs(values)) {
      const isThere = Date.now() - (sentAt.get(name) ?? 0) < KEPT_MS;
      const bytes = isThere ? null : pictures.read(name);
      if (!bytes) continue;
      const { status, body } = await cloud.forward({
        method: 'POST',
        path: PICTURES,
        file: new Uint8Array(bytes),
        headers: { 'content-type': 'application/octet-stream' },
      });
      if (status !== 200) {
        if (status !== 404) {
          const why = toText(own(body, 'error'));
          console.warn(`[overlayShare] the account didn't take the picture ${name} (${status})`, why);
        }
        return status;
      }
      sentAt.set(name, Date.now());
    }
    return 200;
  }

  return {
    /** `copy`: null where the service has none (404), or can't be asked. */
    async read() {
      const { status, body } = await cloud.forward({ method: 'GET', path: `${SETTINGS}?images=files` });
      return { status, copy: status === 200 && own(body, 'ok') === true ? membersOf(body) : null };
    },

    /**
     * Answers what the account saved. A status of 413 means that it is too much, 0 that its pictures took longer than
     * `until`, and nothing was saved.
     */
    async send(values: Members, until: number): Promise<{ status: number; saved: Members }> {
      const pictureStatus = await sendPictures(values);
      if (Date.now() > until) return { status: 0, saved: {} };
      if (pictureStatus !== 200 && pictureStatus !== 404) return { status: pictureStatus, saved: {} };
      const sent = pictureStatus === 404 ? overlayImages.expand(values, pictures.read) : values;
      const path = `${SETTINGS}?images=files`;
      const { status, body } = await cloud.forward({ method: 'PATCH', path, body: { values: sent } });
      if (status === 200 && own(body, 'ok') === true) {
        return { status, saved: membersOf(own(body, 'values')) };
      }
      return { status: status === 200 ? 502 : status, saved: {} };
    },

    async sendCounts(streamCounts: object) {
      const body = { values: { streamCounts } };
      const answer = await cloud.forward({ method: 'PATCH', path: SETTINGS, body });
      return answer.status === 200 && own(answer.body, 'ok') === true;
    },

    /** Brings down what this PC lacks of a value's pictures. False when one is missing. */
    async fetchPictures(value: unknown) {
      for (const name of overlayImages.refs(value)) {
        if (pictures.has(name)) continue;
        const answer = await cloud.open({ method: 'GET', path: `${PICTURES}/${name}`, isSlow: true });
        const bytes = await bytesOf(answer);
        if (answer.status !== 200 || !pictures.save(bytes, name)) {
          console.warn(`[overlayShare] couldn't bring down the picture ${name} (${answer.status})`);
          return false;
        }
      }
      return true;
    },
  };
}
