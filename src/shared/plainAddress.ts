/** As it is understood: a name before the host, or a line break in it, would make it look like that of another one. */
export const plainAddress = (address: string) => Object.assign(new URL(address), { username: '', password: '' }).href;
