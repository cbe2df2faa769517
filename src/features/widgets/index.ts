/** The editors of two overlays, each tied to the settings of the window that it stands in. */
export { default as CarrouselContentTab } from './carrousel/ContentTab.tsx';
export { default as CarrouselLayoutTab } from './carrousel/LayoutTab.tsx';
export { default as CarrouselMotionTab } from './carrousel/MotionTab.tsx';
export { default as CarrouselStyleTab } from './carrousel/StyleTab.tsx';
export { default as LikesMotionTab } from './tiktokLikes/LikesMotionTab.tsx';
export { default as LikesStyleTab } from './tiktokLikes/LikesStyleTab.tsx';
