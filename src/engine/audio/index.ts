export { AudioClip } from './audioClip';
export { AudioSource, playingSounds } from './audioSource';
