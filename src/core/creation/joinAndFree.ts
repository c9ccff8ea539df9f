import { joinBytes } from '../../shared/joinBytes';
export const joinAndFree = joinBytes;
