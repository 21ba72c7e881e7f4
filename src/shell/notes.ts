/** Nobody calls it yet. One block under two names: a chapter's introduction does not depend on its category. */
export { default as NotesOverView, default as NotesProcedure } from './ChapterNotes.vue'
