/** A check for a role has failed. The name tells which module has asked for it. */
export class NotRegistered extends Error {
  constructor(module: 'TARVO_Roles' | 'TARVO_CS', role: string) {
    super(`${role} role required`)
    this.name = `${module}.Not${role}`
  }
}

/** Either of the roles opens a trainee's screens. */
export function requireRole(held: readonly string[]) {
  if (!held.includes('TARVO_User') && !held.includes('TARVO_User2'))
    throw new NotRegistered('TARVO_Roles', 'TARVO_User')
}
