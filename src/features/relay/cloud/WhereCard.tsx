/*
 * Lets the streamer choose between the cloud and this PC, and explains what the present choice
 * means. While a stream is live on a relay that can be reached, a sentence takes the place of the
 * control. A choice goes through switchTo, which may ask first and then saves; the control itself
 * shows what the relay reports, not what was pressed.
 */
import { useState } from 'react';
import type { Where } from '#shared/contract/relay.ts';
import { SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { isLive, isPrivateTest } from '../wording/headline.ts';
import { AccountLine } from './AccountLine.tsx';
import { switchTo } from './sendFrom.ts';

/** Where the stream is sent on from: the choice that everything else of the simulcast hangs on. */
export function WhereCard({ relay }: { relay: RelayState }) {
  const { where, isCloud, status, isOffline } = relay;
  // Read from the saved settings, not from the relay's status. It only changes the explanation
  // shown while this PC sends.
  const isPhone = useLive('settings', ({ relay: saved }) => saved.ingestSource === 'phone');
  const [isSaving, setSaving] = useState(false);

  async function choose(next: Where) {
    // Picking the present side again would otherwise open the question about what is left behind,
    // and a second press could start another switch during the first.
    if (isSaving || next === where) return;
    setSaving(true);
    // This covers the question as well as the saving, so the control is disabled while the dialog
    // is open. After a "no" nothing has been saved and the old side is still selected.
    await switchTo(next, relay);
    setSaving(false);
  }
  return (
    <SectionCard
      title={t('Send from the cloud or from this PC')}
      hintInline={
        isCloud
          ? t(
              'Recommended. Sendaro Cloud sends your stream to every platform, so your upload carries one copy, and your platforms stay live if this PC drops.',
            )
          : isPhone
            ? t(
                'A phone streams through Sendaro Cloud only. This PC takes your stream from OBS or another app on it.',
              )
            : t(
                "This PC sends a copy to every platform, so your upload carries all of them, and the platforms go down if this PC's internet does.",
              )
      }
    >
      {isCloud && relay.link?.signedIn && <AccountLine link={relay.link} />}
      {/* With a relay that is gone for good, the streamer must get away from it. */}
      {isLive(status) && !isOffline ? (
        <p className="sd-hint">
          {isPrivateTest(status)
            ? t("A private test is running. You can switch once it's over.")
            : isCloud
              ? t("You're live on Sendaro Cloud. End the stream to switch.")
              : t("You're live on this PC. End the stream to switch.")}
        </p>
      ) : (
        <SegmentedControl<Where>
          ariaLabel={t('Send from the cloud or from this PC')}
          value={where}
          disabled={isSaving}
          options={[
            { value: 'cloud', label: t('Sendaro Cloud') },
            { value: 'pc', label: t('This PC') },
          ]}
          onChange={choose}
        />
      )}
    </SectionCard>
  );
}
