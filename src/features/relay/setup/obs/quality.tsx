/*
 * Shows which quality settings to use in OBS: a paragraph for beginners, a table of values, and a
 * closing hint on why they matter for each platform. The rows are a fixed list that goes to
 * QualityRows together with the caller's link to the speed test. The names of OBS's menus are
 * translated on their own and then put into the sentence in bold.
 */
import type { ReactNode } from 'react';
import { BoldText } from '../../../../components/widgets/index.ts';
import { msg, t } from '../../../../i18n/index.ts';
import { QualityRows } from '../pieces/index.ts';

/** The settings that every platform takes. */
const ENCODER_TIPS = [
  {
    name: msg('Encoder'),
    value: msg('H.264 (NVIDIA NVENC, AMD, Intel QuickSync or x264). Disconnect protection needs H.264.'),
  },
  { name: msg('Rate control'), value: msg('CBR') },
  {
    name: msg('Bitrate'),
    value: msg(
      'Up to 6,000 kbps if Twitch is one of your platforms. Check what your connection carries with the speed test.',
    ),
  },
  { name: msg('Keyframe interval'), value: msg('2 s') },
  { name: msg('Resolution and frame rate'), value: msg('1920×1080 or 1280×720, at 30 or 60 fps') },
  { name: msg('Audio'), value: msg('AAC, 48 kHz, 160 kbps') },
];

/**
 * Both are left to the caller, so this part needs neither the relay's state nor a way to change
 * tabs.
 */
interface ObsQualityTipsProps {
  /** The way to the speed test. */
  speed: ReactNode;
  /** Who passes the stream on. */
  isCloud: boolean;
}

/**
 * The keyframe interval of 2 s stands both in the first paragraph and in the rows, so the two have
 * to change together. isCloud changes no value, just who is named in the last hint as passing the
 * stream on.
 */
export const ObsQualityTips = ({ speed, isCloud }: ObsQualityTipsProps) => (
  <>
    <p>
      <BoldText>
        {t(
          'New to this? In OBS, {wizard} picks a resolution and bitrate for your PC. Then set the keyframe interval to 2 s in {output} (set Output Mode to Advanced). The settings check tells you if anything is off.',
          {
            wizard: `**${t('Tools → Auto-Configuration Wizard')}**`,
            output: `**${t('Settings → Output')}**`,
          },
        )}
      </BoldText>
    </p>
    <QualityRows rows={ENCODER_TIPS} speed={speed} />
    <p className="sd-hint">
      {isCloud
        ? t(
            'Sendaro Cloud passes your stream through as it is, so every platform gets exactly these settings. Set OBS for the strictest platform you stream to.',
          )
        : t(
            'The relay passes your stream through as it is, so every platform gets exactly these settings. Set OBS for the strictest platform you stream to.',
          )}
    </p>
  </>
);
