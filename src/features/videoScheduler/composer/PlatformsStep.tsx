/*
 * Lists the platforms, each with a switch, its connection status and a panel of options that folds
 * out. All the settings live in post.platforms under the platform's id, and a change goes through
 * set, which merges it and hands the whole platforms object to onChange. The step itself remembers
 * only which panel is open.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { channelNameFromUrl } from '#shared/channelName.ts';
import type {
  PostPlatformOptions,
  SchedulerData,
  SchedulerPlatform,
} from '#shared/contract/videoScheduler.ts';
import { Switch } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { Mark, PLATFORM_LIST } from '../platforms.tsx';
import type { StepProps } from './ContentStep.tsx';
import { PLATFORM_OPTIONS } from './PlatformOptions.tsx';

interface PlatformsStepProps extends StepProps {
  /**
   * Only these two parts of the scheduler data are needed: who is connected, and the saved tags by
   * platform.
   */
  data: Pick<SchedulerData, 'connections' | 'savedTags'>;
}

export function PlatformsStep({ post, onChange, data }: PlatformsStepProps) {
  // A single id, so opening one panel closes the other. It starts as null, with all panels closed,
  // and is lost when the step is left.
  const [opened, setOpened] = useState<SchedulerPlatform | null>(null);
  // Merges at two levels, because onChange replaces platforms as a whole: the other platforms are
  // kept, and so are this one's other options. With { youtube: { enabled: true, title: 'A' } },
  // setting { enabled: false } leaves the title in place for when it is turned on again. It builds
  // on the post of the current render, so a callback kept from an older render would put old
  // options back.
  const set = (id: SchedulerPlatform, fields: Partial<PostPlatformOptions>) =>
    onChange({ platforms: { ...post.platforms, [id]: { ...post.platforms[id], ...fields } } });

  return (
    <div className="sd-stack">
      <p className="sd-hint">
        {t(
          "Toggle platforms and customize your post for each one. Unchecked platforms won't receive this post.",
        )}
      </p>
      {PLATFORM_LIST.map(({ id, name: platform }) => {
        // A platform the post has no entry for counts as turned off.
        const options = post.platforms[id] ?? { enabled: false };
        // No entry reads as not connected. Such a platform can still be turned on; its status line
        // is then marked as a warning.
        const { connected, username } = data.connections[id] ?? {};
        const Options = PLATFORM_OPTIONS[id];
        // Turning a platform off closes its panel through this check, without resetting opened.
        const isOpen = options.enabled && opened === id;
        return (
          <section key={id} className="ui-card scheduler-platform" aria-label={platform}>
            <div className="scheduler-platform-head">
              <Mark platform={id} size={30} />
              <div>
                <b>{platform}</b>
                <p className="sd-hint" data-warns={(options.enabled && !connected) || undefined}>
                  {connected
                    ? t('Connected as @{name}', { name: channelNameFromUrl(username ?? '') || '-' })
                    : t('Not connected: see Scheduler Settings')}
                </p>
              </div>
              {options.enabled && (
                <button
                  type="button"
                  className="ui-btn-icon"
                  aria-expanded={isOpen}
                  title={isOpen ? t('Hide options') : t('Show options')}
                  aria-label={
                    isOpen
                      ? t('Hide {platform} options', { platform })
                      : t('Show {platform} options', { platform })
                  }
                  onClick={() => setOpened(isOpen ? null : id)}
                >
                  <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
                </button>
              )}
              <Switch
                checked={options.enabled}
                ariaLabel={platform}
                title={
                  options.enabled
                    ? t('Posting to {platform}', { platform })
                    : t('Not posting to {platform}', { platform })
                }
                onChange={enabled => {
                  // Stores the switch first, as a panel shows only for an enabled platform.
                  // Turning one on also unfolds its options; turning one off leaves opened alone.
                  set(id, { enabled });
                  if (enabled) setOpened(id);
                }}
              />
            </div>
            <Collapse show={isOpen} gap={16}>
              <div className="sd-card-body">
                <Options
                  post={post}
                  options={options}
                  savedTags={data.savedTags[id]}
                  onChange={fields => set(id, fields)}
                />
              </div>
            </Collapse>
          </section>
        );
      })}
    </div>
  );
}
