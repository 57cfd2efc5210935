// Everything that screens are made of: components that draw, and the player's controls.
export { type Channels, type Color, channels, rgba } from '../draw/color';
export { Material } from '../draw/material';
export { drawLettersAhead } from '../text/lettersAhead';
export { Alignment } from './alignment';
export { Button } from './button';
export { ClipMask } from './clipMask';
export { ClipPlayer } from './clipPlayer';
export { Curves } from './curves';
export { EditBox } from './editBox';
export { Graphics } from './graphics';
export { Label, type LabelFit } from './label';
export { Layout, putLeft, putTop } from './layout';
export { ProgressBar } from './progressBar';
export { RichText } from './richText';
export { ScrollView } from './scrollView';
export { Slider } from './slider';
export { Sprite } from './sprite';
export { TextDrawing } from './textDrawing';
