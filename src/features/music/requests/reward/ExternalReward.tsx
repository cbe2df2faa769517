/*
 * Sets how redeems of a reward made outside the app are recognised: by title, by ID, or any redeem
 * with text. There is no draft: the inputs show the music settings and write each change straight
 * back to them. The chosen way of matching decides which input, or which warning, is shown.
 */
import { verbatim } from '#shared/msg.ts';
import { Field, Notice, SegmentedControl } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { type MusicSettings, useMusic } from '../../useMusic.ts';

/** A reward that the streamer made on Twitch: Sendaro recognises its redeems, and can do no more. */
export function ExternalReward() {
  const { music, patch } = useMusic();
  // Every edit here also marks the reward as not managed. The flag stands after the spread, so it
  // wins over whatever the fields carry: typing "Song" patches redeemRewardTitle to "Song" and
  // redeemManaged to false in one go.
  const change = (fields: Partial<MusicSettings>) => patch({ ...fields, redeemManaged: false });
  // Switching the way of matching patches only redeemMatch and the flag, so title and ID keep
  // their values and come back when their way is chosen again. Each keystroke in an input is a
  // patch of its own.
  return (
    <>
      <Notice tone="warning" role="note">
        {t(
          "Pause this reward yourself in your Twitch dashboard when song requests are off: Twitch only lets the app that created a reward do that. Its points can't be given back from here either.",
        )}
      </Notice>
      <Field label={t('Match by')}>
        <SegmentedControl
          value={music.redeemMatch}
          options={[
            { value: 'title', label: t('Title') },
            { value: 'id', label: t('ID') },
            { value: 'any', label: t('Any text redeem') },
          ]}
          onChange={redeemMatch => change({ redeemMatch })}
        />
      </Field>
      {music.redeemMatch === 'title' && (
        <Field
          label={t('Reward title')}
          hint={t('Case-insensitive exact match of the reward name in Twitch.')}
        >
          <input
            className="ui-input"
            placeholder={t('Song Request')}
            value={music.redeemRewardTitle}
            onChange={({ target }) => change({ redeemRewardTitle: target.value })}
          />
        </Field>
      )}
      {music.redeemMatch === 'id' && (
        <Field
          label={t('Reward ID')}
          hint={t(
            "Twitch's internal ID for the reward. Matching by title is easier unless two rewards share a name.",
          )}
        >
          <input
            className="ui-input music-code"
            placeholder={verbatim('xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx')}
            spellCheck={false}
            value={music.redeemRewardId}
            onChange={({ target }) => change({ redeemRewardId: target.value })}
          />
        </Field>
      )}
      {music.redeemMatch === 'any' && (
        <p className="sd-hint">
          {t(
            '"Any text redeem" treats every custom reward with text entry as a song request. Only use if song requests are your only text-entry reward.',
          )}
        </p>
      )}
    </>
  );
}
