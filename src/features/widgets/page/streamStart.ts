import { t } from '../../../i18n/index.ts';

/** For whatever begins anew with a stream. */
export const streamStartHint = () =>
  t(
    "Stream Info says when a stream starts. On Automatic, with Twitch connected, that is when Twitch goes live: a stream on other platforms alone doesn't count.",
  );
