/*
 * Holds the top and bottom that the two heart tabs share, so both offer the same reset, source
 * address and tests.
 */
import { msg } from '#shared/msg.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { ResetDefaultsButton } from '../../../components/controls/index.ts';
import { SourceCard } from '../../../components/look/index.ts';
import { TestBar } from '../../../components/testMode/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { TiktokHead } from '../page/TiktokHead.tsx';
import { useSection } from '../page/useSection.ts';

/**
 * The real and the preview path carry the same count, so both ask for the same number of hearts.
 */
const like = (label: string, title: string, count: number) => ({
  label,
  title,
  path: `/api/simulate/like?count=${count}`,
  previewPath: `/api/simulate/preview/like?count=${count}`,
});
/**
 * msg marks the texts at load; the titles go through t when LikesEnd is drawn.
 */
const TESTS = [
  like(msg('Test 1'), msg('One heart'), 1),
  like(msg('Test burst'), msg('A burst of 12 hearts'), 12),
];

export const LikesHead = () => <TiktokHead says={t('Each TikTok like sends up a heart')} />;

/** What both tabs end with. */
export function LikesEnd() {
  // The reset passes the defaults of the whole section, so style and motion go back together,
  // whichever tab it is pressed in.
  const { change } = useSection('tiktokLikesOverlay');
  // With a profile set, the address gains its encoded name: "my set" becomes
  // &likesProfile=my%20set. The overlay reads it back to pick its settings.
  const profile = useLive('profiles', ({ likes }) => likes);
  return (
    <>
      <ResetDefaultsButton onReset={() => change(DEFAULTS.settings.tiktokLikesOverlay)} />
      <SourceCard
        address={`/?view=tiktoklikes${profile ? `&likesProfile=${encodeURIComponent(profile)}` : ''}`}
        hint={t(
          'Hearts float up your screen when TikTok viewers tap to like your live. Press Test burst to see them.',
        )}
      />
      <TestBar what={t('a test like')} tests={TESTS.map(test => ({ ...test, title: t(test.title) }))} />
    </>
  );
}
