/*
 * Keeps, for each account, the overlay settings with their pictures, the stream's title and the
 * commands page. Settings refer to pictures by a name made from the picture's content, so a PC has
 * to upload a picture before it sends settings that use it. Changes to the settings or the title
 * are announced over the live link, while pictures and the commands page are stored silently.
 */
import { createHash } from 'node:crypto';
import { isObject, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import type { LiveLink } from './liveLink.ts';
import type { Account, SignIns } from './signIns.ts';

/**
 * Captures the file name alone, in the form that the upload route below gives it. The g flag is
 * required by matchAll.
 */
const PICTURE = /\/api\/overlay-images\/([0-9a-f]{16}\.\w+)/g;

function newCopy() {
  return {
    overlays: { values: {} as Members, at: {} as Record<string, number>, fromApp: false },
    pictures: new Map<string, Buffer>(),
    title: { streamTitle: '', streamCategory: { name: '' } },
    commandsPage: null as Members | null,
    /** What commands pages are refused for; empty while they are taken. */
    pageRefusal: '',
  };
}
export type Copy = ReturnType<typeof newCopy>;

/** The settings that an account keeps for the website and for every PC. */
export function createCopies({ answer, accounts }: SignIns, link: LiveLink) {
  const copies = new Map<Account, Copy>();
  // Makes the copy at first use, so a route never meets an account without one.
  function of(account = accounts[0]!) {
    if (!copies.has(account)) copies.set(account, newCopy());
    return copies.get(account)!;
  }
  // Handed out with the copies, so a test can lower them. The first counts characters of the JSON
  // text, not bytes.
  const limits = { valueChars: 4 * 1024 * 1024, titleChars: 140 };

  // Merges key by key: what is not sent stays, and each key sent gets its own time.
  function change(account: Account, values: Members, by = '') {
    const { overlays } = of(account);
    for (const [key, value] of Object.entries(values)) {
      overlays.values[key] = value;
      overlays.at[key] = Date.now();
    }
    // A change of streamCounts alone is stored without a notice, as is an empty one. Together with
    // any other key it is announced.
    if (Object.keys(values).some(key => key !== 'streamCounts')) link.changed('overlay', account, by);
  }

  answer('GET /overlay-settings', ({ account }) => ({ body: { ok: true, ...of(account).overlays } }));
  answer('PATCH /overlay-settings', ({ account, token, body }) => {
    const values = membersOf(own(body, 'values'));
    const text = JSON.stringify(values);
    if (text.length > limits.valueChars) return { status: 413, body: { error: 'That is too much.' } };
    // Both checks come before the change, so a refused request stores none of its values.
    const missing = [...text.matchAll(PICTURE)].filter(([, name]) => !of(account).pictures.has(name!));
    if (missing.length > 0) return { status: 400, body: { error: 'A picture is missing.' } };
    if (!('streamCounts' in values)) of(account).overlays.fromApp = true;
    change(account, values, token);
    return { body: { ok: true, values } };
  });
  answer('POST /overlay-images', ({ account, body }) => {
    const bytes = body as Buffer;
    // A PNG has the letters "PNG" in its bytes 1 to 3. Everything else is filed as a JPEG.
    const kind = bytes.subarray(1, 4).toString() === 'PNG' ? 'png' : 'jpg';
    // The hash's 40 digits are cut to the 16 that the pattern above expects. The answer does not
    // tell the name, so the sender must work it out by the same rule. The same picture sent twice
    // takes one place.
    of(account).pictures.set(`${createHash('sha1').update(bytes).digest('hex').slice(0, 16)}.${kind}`, bytes);
    return { body: { ok: true } };
  });
  answer('GET /overlay-images/:name', ({ account, params }) => {
    const bytes = of(account).pictures.get(params.name!);
    return bytes ? { headers: { 'content-type': 'image/png' }, body: bytes } : { status: 404 };
  });

  answer('POST /stream-info', ({ account, token, body }) => {
    const category = own(body, 'streamCategory');
    // A category that is no object leaves the former one in place, while the title is written each
    // time.
    Object.assign(of(account).title, {
      streamTitle: toText(own(body, 'streamTitle')).slice(0, limits.titleChars),
      ...(isObject(category) && { streamCategory: category }),
    });
    link.changed('stream-info', account, token);
    return { body: { ok: true } };
  });

  const pageAddress = 'https://sendaro.test/u/streamer/commands';
  answer('GET /commands-page', ({ account }) => {
    const page = of(account).commandsPage;
    return {
      body: {
        ok: true,
        name: 'streamer',
        emailVerified: true,
        url: pageAddress,
        enabled: page?.enabled === true,
      },
    };
  });
  answer('POST /commands-page', ({ account, body }) => {
    const copy = of(account);
    // A refusal keeps the page that was there.
    if (copy.pageRefusal) return { status: 409, body: { error: copy.pageRefusal } };
    copy.commandsPage = body as Members;
    return { body: { ok: true, url: pageAddress } };
  });

  return {
    of,
    limits,
    /** On the website. */
    change: (values: Members, account = accounts[0]!) => change(account, values),
    setTitle(streamTitle: string, category = '', account = accounts[0]!) {
      Object.assign(of(account).title, { streamTitle, streamCategory: { name: category } });
      link.changed('stream-info', account);
    },
  };
}
