/** The roles that open a trainee's screens, each with the error of somebody who needs it and does not hold it. */
const ROLES = {
  TARVO_User: 'TARVO_Roles.NotTARVO_User',
  TARVO_User2: 'TARVO_CS.NotTARVO_User2',
}

/** A check for a role has failed. */
export class NotRegistered extends Error {
  constructor(role: keyof typeof ROLES) {
    super(`${role} role required`)
    this.name = ROLES[role]
  }
}

/** Either of the roles will do. */
export function requireRole(held: readonly string[]) {
  if (!held.some((role) => role in ROLES)) throw new NotRegistered('TARVO_User')
}
