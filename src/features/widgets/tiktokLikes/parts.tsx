import { msg } from '#shared/msg.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { ResetDefaultsButton } from '../../../components/controls/index.ts';
import { TestRow } from '../../../components/testMode/index.ts';
import { t } from '../../../i18n/index.ts';
import { TiktokHead } from '../page/TiktokHead.tsx';
import { useSection } from '../page/useSection.ts';

const like = (label: string, title: string, count: number) => ({
  label,
  title,
  path: `/api/simulate/like?count=${count}`,
  previewPath: `/api/simulate/preview/like?count=${count}`,
});
const TESTS = [
  like(msg('Test 1'), msg('One heart'), 1),
  like(msg('Test burst'), msg('A burst of 12 hearts'), 12),
];

export const LikesHead = () => <TiktokHead says={t('Each TikTok like sends up a heart')} />;

export const LikeTests = () => (
  <TestRow
    hasPreview
    what={t('a test like')}
    tests={TESTS.map(test => ({ ...test, title: t(test.title) }))}
  />
);

/** Ends both tabs: puts all of the hearts' settings back. */
export function ResetLikes() {
  const { change } = useSection('tiktokLikesOverlay');
  return <ResetDefaultsButton onReset={() => change(DEFAULTS.settings.tiktokLikesOverlay)} />;
}
