/*
 * Draws one pill per entry of `FILTERED` and flips that platform's flag in the `platforms`
 * setting. The change is a function of the old map, so the flags of the other platforms are
 * carried over.
 */
import { platformLabel } from '#shared/platforms/list.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { Card, Pill, Pills, useSave } from './Pill.tsx';
import { FILTERED } from './platforms.ts';

/** Which platforms viewers see in the chat overlay. */
export function ChatPlatformsCard() {
  const platforms = useSetting('platforms');
  const save = useSave();
  return (
    <Card title={t('Show in chat')}>
      <Pills>
        {FILTERED.map(id => {
          // A platform with no entry counts as off, so its first press writes true.
          const on = platforms[id] === true;
          return (
            <Pill
              key={id}
              label={platformLabel(id)}
              on={on}
              onPress={() => save(page => page.updateSetting('platforms', all => ({ ...all, [id]: !on })))}
            />
          );
        })}
      </Pills>
    </Card>
  );
}
