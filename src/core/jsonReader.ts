import { assets, JsonAsset } from '../engine/assets';
import { TableReaderBase } from './tableReader';

/** Reads tables from the JSON files of an asset bundle. */
export class JsonReader extends TableReaderBase {
  override async read(bundleName: string, path: string): Promise<unknown> {
    const bundle = await assets.loadBundle(bundleName);
    return (await bundle.load(path, JsonAsset)).json;
  }
}
