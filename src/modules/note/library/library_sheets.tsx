/*
 * Both exported functions return at once and leave the controller untouched.
 */
import type { NoteController } from './note_controller';

export function showGroupManagement(): void {}

export function showGroupSelection(_controller: NoteController): void {}
