/** For what only Windows has. What a core offers is asked of the core. */
export const onWindows = navigator.userAgent.includes('Windows');
