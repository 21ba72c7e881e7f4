/** What the client sends to log these trainees in. */
export const CREDENTIALS = {
  7: { Username: 'elena.vidal', Password: 'Runway-27L', Token: '12345' },
  8: { Username: 'jomar.reyes', Password: 'Taxiway-Bravo', Token: '680024' },
}
