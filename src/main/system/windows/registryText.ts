import { type Root, registryValue, TEXT } from './registryValue';

export function registryText(root: Root, key: string, name: string | null = null) {
  const { error, content } = registryValue(root, key, name, TEXT);
  const [text = ''] = content.toString('utf16le').split('\0');
  return { error, text };
}
