import { fileURLToPath } from 'node:url';

/** The path of a file inside an installed package. */
export function packageFile(name: string): string {
  return fileURLToPath(new URL(`../../node_modules/${name}`, import.meta.url));
}
