import { verbatim } from '#shared/msg.ts';
import { Field, ImagePicker, MutedText, SectionCard } from '../../../../components/controls/index.ts';
import { toast } from '../../../../components/layers/index.ts';
import { t } from '../../../../i18n/index.ts';
import { ownFileAddress } from '../../../../services/fileAddresses.ts';
import { STORED_VIDEOS } from '../AlertVideo.tsx';
import { PixelHeart } from '../PixelHeart.tsx';
import type { AlertBox } from '../rules.ts';
import { Amount, Choice, Color, OnOff, useEdited } from './edited.ts';
import { fileProblem } from './files.ts';
import { VideoPicker } from './VideoPicker.tsx';

const PREVIEW_SIZE = 64;

function VideoFields() {
  const { section: look, change } = useEdited();
  const { illustrationVideoUrl: url } = look;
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
      <OnOff
        name="videoAudio"
        label={t('Video sound')}
        hint={t(
          'Off plays the video silently and leaves the alert sound as it is. On also plays the sound in the video.',
        )}
      />
      {look.videoAudio && (
        <Amount name="videoVolume" label={t('Video volume')} isPart min={0} max={100} step={5} />
      )}
      <MutedText>
        {t('The video loops for as long as the alert shows (Animation, How long it stays).')}
      </MutedText>
    </>
  );
}

export function IllustrationCard({ box }: { box: AlertBox }) {
  const { section: look, change } = useEdited();
  const { illustrationMode: mode, illustrationUrl: picture } = look;

  function setPicture(illustrationUrl: string) {
    const problem = fileProblem(illustrationUrl, box);
    if (problem) toast.error(problem);
    else change({ illustrationUrl });
  }

  return (
    <SectionCard title={t('Illustration')}>
      <Choice
        name="illustrationMode"
        label={t('Mode')}
        options={[
          { value: 'pixelHeart', label: t('Pixel heart') },
          { value: 'custom', label: t('Custom image') },
          { value: 'video', label: t('Video') },
        ]}
      />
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
          <ImagePicker value={picture} onChange={setPicture} />
        </Field>
      )}
      {mode === 'video' && <VideoFields />}
      <Amount
        name="illustrationSize"
        label={t('Art size')}
        min={40}
        max={mode === 'video' ? 720 : 360}
        step={2}
        suffix="px"
      />
      {mode === 'pixelHeart' && (
        <>
          <Color name="pixelHeartColor" label={t('Heart fill')} />
          <Color name="pixelHeartShadowColor" label={t('Heart edge')} />
        </>
      )}
    </SectionCard>
  );
}
