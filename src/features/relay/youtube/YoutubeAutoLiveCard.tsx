/*
 * Settings card for going live on YouTube automatically. Until an account is linked it shows the
 * sign-in element passed in as `connect`, and the switch is locked and drawn as off. Once linked
 * and on, it offers who can watch and the stream title, and each change is saved at once through
 * `setRelay`. The card keeps no state of its own: what it shows comes from the relay's settings
 * and status. A choice other than public brings up a warning about the other platforms.
 */
import type { ReactNode } from 'react';
import { relayPlatformLabel } from '#shared/relay/presets.ts';
import {
  Field,
  Notice,
  SavedInput,
  SectionCard,
  SegmentedControl,
  Switch,
} from '../../../components/controls/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';
import { isPrivacy, PRIVACIES, PRIVACY_WORDS, type Privacy } from './words.ts';

/**
 * Applied after trimming, by the `clean` of the title field, so spaces around the title don't use
 * up the limit.
 */
const TITLE_MAX = 100;

/** Whoever tests in private on YouTube is still public everywhere else. */
function PrivacyWarning({ privacy, others }: { privacy: Privacy; others: readonly string[] }) {
  // Two destinations on one platform share a label, and the Set names it once. With no others
  // turned on the list is empty and the general sentence below is used instead.
  const names = [...new Set(others.map(id => t(relayPlatformLabel(id))))];
  const text =
    others.length > 0
      ? tp(
          others.length,
          'Only YouTube is {privacy}. {names} is still public: anyone can watch there. For a test nobody sees, turn it off first.',
          'Only YouTube is {privacy}. {names} are still public: anyone can watch there. For a test nobody sees, turn them off first.',
          { privacy: t(PRIVACY_WORDS[privacy].word), names: formatList(names) },
        )
      : t('This is only for YouTube. Any other platform you turn on is public.');
  return <Notice tone="warning">{text}</Notice>;
}

interface YoutubeAutoLiveCardProps {
  relay: RelayState;
  /** Where YouTube is signed in. */
  connect: ReactNode;
}

/** Getting a stream public on YouTube without YouTube Studio. */
export function YoutubeAutoLiveCard({ relay, connect }: YoutubeAutoLiveCardProps) {
  const { settings, setRelay, status } = relay;
  const isLinked = status?.youtubeLinked ?? false;
  // An unset value counts as on; only an explicit false turns it off. The switch also requires a
  // linked account, so this can be true while the switch is drawn as off.
  const isOn = settings.youtubeAuto !== false;
  // A stored value that is not one of the known choices falls back to public. This keeps the
  // lookups in PRIVACY_WORDS below from failing on an unknown key.
  const privacy = isPrivacy(settings.youtubePrivacy) ? settings.youtubePrivacy : 'public';
  // Only destinations that are switched on count, whether or not they are live now. Before a
  // status has arrived the list is empty.
  const others = (status?.destinations ?? [])
    .filter(({ platform, enabled }) => enabled && platform !== 'youtube')
    .map(({ platform }) => platform);
  // Names what a click will do, not the current state, and serves as both tooltip and accessible
  // name.
  const label = isOn
    ? t('Turn off going live on YouTube automatically')
    : t('Turn on going live on YouTube automatically');
  return (
    <SectionCard
      title={t('Go live on YouTube automatically')}
      hintInline={t(
        'When your stream starts, Sendaro makes the YouTube broadcast and goes live, so you never have to open YouTube Studio. If you scheduled one, that one goes live instead, made as private as you pick below. One for another day waits until then. What Sendaro made ends with your stream; what you scheduled, you end in YouTube Studio.',
      )}
      action={
        <Switch
          checked={isOn && isLinked}
          disabled={!isLinked}
          title={label}
          ariaLabel={label}
          onChange={youtubeAuto => void setRelay({ youtubeAuto })}
        />
      }
    >
      {!isLinked
        ? connect
        : isOn && (
            <>
              <Field label={t('Who can watch')} hintInline={t(PRIVACY_WORDS[privacy].text)}>
                <SegmentedControl
                  value={privacy}
                  options={PRIVACIES.map(value => ({ value, label: t(PRIVACY_WORDS[value].label) }))}
                  onChange={youtubePrivacy => void setRelay({ youtubePrivacy })}
                />
              </Field>
              {privacy !== 'public' && <PrivacyWarning privacy={privacy} others={others} />}
              <Field
                label={t('Stream title')}
                hintInline={t("Leave it empty to use your title from Stream Info, or your last stream's.")}
              >
                <SavedInput
                  value={settings.youtubeTitle}
                  placeholder={t('As in Stream Info')}
                  clean={typed => typed.trim().slice(0, TITLE_MAX)}
                  onSave={youtubeTitle => void setRelay({ youtubeTitle })}
                />
              </Field>
            </>
          )}
    </SectionCard>
  );
}
