/*
 * Warns about missing sound or a frozen picture in the feed that is shown, once either has lasted
 * eight seconds. Only one notice appears at a time, and sound goes first.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { Notice } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { shownFeed } from '../frame/index.ts';
import { ingestWording } from '../sourceNames.ts';

/** A pause between two sentences is none. */
const LASTING_MS = 8000;

/**
 * A start of 0 or none means it isn't happening: after 5 seconds this is still false, after 9 it
 * is true. The clock is read on each call, so a notice appears with the first render past the
 * limit, not by a timer in here.
 */
const lasts = (since = 0) => since > 0 && Date.now() - since >= LASTING_MS;

export const isSilent = (status: FullRelayStatus | null) =>
  lasts(status?.feeds[shownFeed(status)].silentSince);

/** What no setting tells: sound that is missing, and a picture that stands still. */
export function FeedNotice({ status }: { status: FullRelayStatus | null }) {
  // Hides the notice without a status, and lets the code below read the feeds directly.
  if (!status) return null;
  const { kind, who } = ingestWording(status);
  if (isSilent(status)) {
    return (
      <Notice tone="warning">
        {kind === 'obs'
          ? t(
              "No sound is coming in. In OBS's Audio Mixer, a bar must move while you speak: unmute your microphone there, or pick it under Settings → Audio.",
            )
          : kind === 'phone'
            ? t("No sound is coming in. Unmute your app, and check that it may use the phone's microphone.")
            : t('No sound is coming in. Check in {who} that your microphone is picked and not muted.', {
                who,
              })}
      </Notice>
    );
  }
  if (!lasts(status.feeds[shownFeed(status)].frozenSince)) return null;
  return (
    <Notice tone="warning">
      {t("The picture doesn't change. Check that your camera or game runs, and that the right scene is on.")}
    </Notice>
  );
}
