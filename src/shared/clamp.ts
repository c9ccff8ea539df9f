/** Where the bounds cross, the upper one wins. */
export const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);
