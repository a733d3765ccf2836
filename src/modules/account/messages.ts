/*
 * Shows snackbars without a title; errors stay a second longer than successes.
 */
import { navigator } from '@/core/navigator';

export const showSuccess = (message: string) => navigator.snackbar('', message, { tone: 'success', duration: 2000 });
export const showError = (message: string) => navigator.snackbar('', message, { tone: 'error', duration: 3000 });
