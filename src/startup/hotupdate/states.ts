/** The main package among the update units; the others bear the names of their bundles. */
export enum ZRHotUpdateInstanceEnum {
  BuildIn = 'build-in',
}

export enum ZRHotUpdateInstanceState {
  /** Newly made, or destroyed. */
  Idle,
  CheckUpdateInProgress,
  CheckUpdateSucNewVersionFound,
  CheckUpdateSucAlreadyUpToDate,
  CheckUpdateFailedParseLocalProjectManifestError,
  CheckUpdateFailedParseRemoteVersionManifestError,
  CheckUpdateFailedDownloadRemoteProjectManifestError,
  CheckUpdateFailedParseRemoteProjectManifestError,
  HotUpdateDownloading,
  HotUpdateExtracting,
  HotUpdateSuc,
  /** Nothing was installed. */
  HotUpdateFailed,
}

export enum ZRHotUpdateType {
  /** The whole unit as one zip. */
  Full,
  /** The changed files one by one. */
  Incremental,
}
