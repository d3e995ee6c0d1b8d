/** The one reason for a withdrawal that the back office acts on: it charges the employee. */
export const MOTIVO_VALE = 'Vale (adiantamento a funcionário)';
