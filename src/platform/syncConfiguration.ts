/** When background work runs by itself. */
export const OfflineDataSyncConfiguration = {
  SyncOnOnline: true,
  /** A login waits for the trainee's courses and record, and fails with them. */
  SyncOnLogin: false,
  SyncOnResume: false,
  RetryOnError: false,
  /** Downloads that got stuck rest for as long at first, too. */
  RetryIntervalInSeconds: 30,
}
