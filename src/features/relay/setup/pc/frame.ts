/** The element that holds the guide of this PC. */
export const PC_GUIDE = 'pc-setup';
