/** Where users send their reports. */
export const SUPPORT_EMAIL = 'support@ostrel.example';
