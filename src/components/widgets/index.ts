export { ErrorBanner, InfoBanner } from './banners.tsx';
export { type CheckFeed, type CheckItem, CheckList, CheckRow } from './CheckList.tsx';
export { CopyField } from './CopyField.tsx';
export { connectionErrorText } from './connectionErrorText.ts';
export { LanguageSelect } from './LanguageSelect.tsx';
export { macGpuFamily } from './macGpuFamily.ts';
export { navigate, onRouteChange, scrollToAnchor } from './navigation.ts';
export { PlatformMark } from './PlatformMark.tsx';
export { SiteLink } from './SiteLink.tsx';
