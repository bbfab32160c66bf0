/** Opens the account picker in its own window and waits until that is closed. */
export async function showAccountPicker(address: string): Promise<void> {
  const picker = /^https?:/.test(address) && window.open(address, '_blank', 'popup,width=480,height=680')
  if (!picker) throw new Error('sign_in_failed: the account picker could not be opened')
  while (!picker.closed) await new Promise(resolve => setTimeout(resolve, 200))
}
