/** What pages see in place of a key inside a web request, such as "{key.0123456789ab}". */
export const KEY_ID = /\{key\.([\da-f]{12})\}/g;
/** Stands for any of them where the streamer reads of it. */
export const KEY_SIGN = '{key.…}';

export const holdsKeyId = (text: string) => text.search(KEY_ID) >= 0;
