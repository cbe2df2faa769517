/*
 * Edits the picture in an alert: a drawn heart, an image or a video. The mode decides which fields
 * are drawn. Values are read from the section being edited and written back through `change`, so
 * the same card serves the default alert and a rule.
 */
import { verbatim } from '#shared/msg.ts';
import { CollapsibleCard, Field, ImagePicker, MutedText } from '../../../../components/controls/index.ts';
import { chosenLabel } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { ownFileAddress } from '../../../../services/fileAddresses.ts';
import { STORED_VIDEOS } from '../AlertVideo.tsx';
import { PixelHeart } from '../PixelHeart.tsx';
import { useEdited } from './edited.ts';
import { VideoPicker } from './VideoPicker.tsx';

/**
 * The size of the preview in this card, which does not follow the art size slider. An image gets a
 * box 0.9 times as high as wide, so 64 by 57.6.
 */
const PREVIEW_SIZE = 64;

/**
 * A function and not a constant, so the labels are translated when the card is drawn and not once
 * when the module loads.
 */
const modes = () => [
  { value: 'pixelHeart', label: t('Pixel heart') },
  { value: 'custom', label: t('Custom image') },
  { value: 'video', label: t('Video') },
];

/**
 * The picker and the address field are two ways to fill one setting, so whichever was used last
 * wins.
 */
function VideoFields() {
  const { section: look, change, toggle, slider } = useEdited();
  // An address that starts with `STORED_VIDEOS` belongs to a picked file. The text field shows it
  // as empty, and typing there replaces the file.
  const { illustrationVideoUrl: url } = look;
  // Both inputs end here. The text field trims first, so a space pasted along with an address is
  // not saved.
  const set = (address: string) => change({ illustrationVideoUrl: address });
  return (
    <>
      <Field label={t('Video')}>
        <VideoPicker value={url} onChange={set} />
      </Field>
      <Field label={t('Video URL')} hint={t('Or the address of a video on the web, instead of a file.')}>
        <input
          type="url"
          className="ui-input"
          placeholder={verbatim('https://')}
          value={url.startsWith(STORED_VIDEOS) ? '' : url}
          onChange={event => set(event.target.value.trim())}
        />
      </Field>
      {toggle(
        'videoAudio',
        t('Video sound'),
        t(
          'Off plays the video silently and leaves the alert sound as it is. On also plays the sound in the video.',
        ),
      )}
      {look.videoAudio && slider('videoVolume', t('Video volume'), 0, 100, { isPart: true, step: 5 })}
      <MutedText>
        {t('The video loops for as long as the alert shows (Animation, How long it stays).')}
      </MutedText>
    </>
  );
}

/**
 * The heart and image modes have a preview here, while a video has none. The size slider reaches
 * 720 for a video and 360 for the others.
 */
export function IllustrationCard() {
  const { section: look, change, choice, slider, color } = useEdited();
  // In image mode without a picture the preview falls back to the heart, so the field is not blank
  // before one is chosen.
  const { illustrationMode: mode, illustrationUrl: picture } = look;

  return (
    <CollapsibleCard id="alertIllustration" title={t('Illustration')} summary={chosenLabel(modes(), mode)}>
      {choice('illustrationMode', t('Mode'), modes())}
      {mode !== 'video' && (
        <Field label={t('Preview')}>
          {mode === 'custom' && picture ? (
            <img
              className="alert-preview"
              src={ownFileAddress(picture)}
              alt=""
              width={PREVIEW_SIZE}
              height={PREVIEW_SIZE * 0.9}
            />
          ) : (
            <PixelHeart size={PREVIEW_SIZE} color={look.pixelHeartColor} edge={look.pixelHeartShadowColor} />
          )}
        </Field>
      )}
      {mode === 'custom' && (
        <Field label={t('Image')}>
          <ImagePicker value={picture} onChange={address => change({ illustrationUrl: address })} />
        </Field>
      )}
      {mode === 'video' && <VideoFields />}
      {slider('illustrationSize', t('Art size'), 40, mode === 'video' ? 720 : 360, { step: 2 })}
      {mode === 'pixelHeart' && (
        <>
          {color('pixelHeartColor', t('Heart fill'))}
          {color('pixelHeartShadowColor', t('Heart edge'))}
        </>
      )}
    </CollapsibleCard>
  );
}
