/** As it was asked for: the window functions read whole pixels out of anything, within their bounds. */
export interface WindowSize {
  width?: unknown;
  height?: unknown;
}

/** What the local server may do with the app's windows. Sizing answers whether a window was there to be sized. */
export interface WindowControls {
  openDocksWindow(): void;
  openVrWindow(options: WindowSize & { clickThrough?: boolean; debug?: boolean }): void;
  setVrWindowInteractive(interactive: boolean): void;
  setVrWindowSize(width: unknown, height: unknown): boolean;
  closeVrWindow(): void;
  openDesktopChatWindow(size: WindowSize): void;
  setDesktopChatWindowSize(width: unknown, height: unknown): boolean;
  closeDesktopChatWindow(): void;
  openVrDashboardWindow(size: WindowSize): void;
  closeVrDashboardWindow(): void;
  setVrDashboardSize(width: unknown, height: unknown): void;
  openGiftAlertWindow(size: WindowSize): void;
  closeGiftAlertWindow(): void;
  setGiftAlertSize(width: unknown, height: unknown): boolean;
  /** For a window that lets every click through: until it is over, the streamer can drag it. */
  moveWindow(kind: 'giftAlert' | 'customScenes', isMoving: boolean, size?: WindowSize): void;
  openCustomScenesWindow(size: WindowSize): void;
  closeCustomScenesWindow(): void;
  setCustomScenesWindowSize(width: unknown, height: unknown): boolean;
  /** The main window on Home, running the pre-stream check. */
  showPreStreamCheck(): void;
  /** The main window on one of its pages; `then` is a script that runs in it afterwards. */
  openAppPage(tab: string, then?: string): void;
}
