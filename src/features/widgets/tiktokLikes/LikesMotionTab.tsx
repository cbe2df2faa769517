import { SectionCard, SwitchRow } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { LikeTests, ResetLikes } from './parts.tsx';

/** How the hearts for TikTok likes move. */
export default function LikesMotionTab() {
  const { section, change } = useSection('tiktokLikesOverlay');
  return (
    <>
      <SectionCard title={t('Try it')}>
        <LikeTests />
      </SectionCard>
      <SectionCard title={t('Motion')}>
        <SwitchRow
          label={t('Start anywhere across')}
          hint={t('On: hearts start anywhere across the screen. Off: they all start from one spot.')}
          checked={section.randomX}
          onChange={randomX => change({ randomX })}
        />
        {!section.randomX && (
          <Slider
            label={t('Start spot')}
            hint={t('Where hearts start: 0 is the left edge, 1 the right edge.')}
            min={0}
            max={1}
            step={0.01}
            value={section.spawnX}
            onChange={spawnX => change({ spawnX })}
          />
        )}
        <Slider
          label={t('Horizontal drift')}
          hint={t('How far hearts sway sideways as they float up.')}
          min={0}
          max={300}
          step={5}
          suffix="px"
          value={section.driftX}
          onChange={driftX => change({ driftX })}
        />
        <Slider
          label={t('Rise distance')}
          hint={t('How far up the screen a heart floats: 1 is the full height.')}
          min={0.3}
          max={1.5}
          step={0.05}
          value={section.riseDistance}
          onChange={riseDistance => change({ riseDistance })}
        />
        <Slider
          label={t('How long a heart stays (ms)')}
          hint={t('Each heart fades out after this. 1000 ms is 1 second.')}
          min={1000}
          max={10_000}
          step={100}
          value={section.durationMs}
          onChange={durationMs => change({ durationMs })}
        />
        <SwitchRow
          label={t('Grow as they appear')}
          hint={t('On: hearts grow from nothing. Off: they appear full size and float.')}
          checked={section.growIn}
          onChange={growIn => change({ growIn })}
        />
      </SectionCard>
      <SectionCard title={t('Performance')}>
        <Slider
          label={t('Most hearts at once')}
          hint={t('When more than this are on screen, the oldest go first.')}
          min={10}
          max={500}
          step={5}
          value={section.maxParticles}
          onChange={maxParticles => change({ maxParticles })}
        />
      </SectionCard>
      <ResetLikes />
    </>
  );
}
