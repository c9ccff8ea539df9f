import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

const _project = (name: string, environment: string, include: string[]) => ({
  extends: true as const,
  test: { name, environment, include },
});

/** `vite build` makes the pages, `vite build --ssr` the core process as one file that needs no node_modules. */
export default defineConfig(({ isSsrBuild }) => ({
  plugins: [react()],
}));
