/*
 * Installs the packages, then lets Biome rewrite the project's files in place, and exits with its
 * status.
 */
import { installPackages, runPackage } from './setup.mjs';

installPackages();
process.exit(runPackage('@biomejs/biome/bin/biome', ['check', '--write', '.']));
