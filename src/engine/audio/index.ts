export { AudioClip } from './audioClip';
export { AudioSource } from './audioSource';
