/**
 * Holds the questions and answers of the help list as plain data, with nothing computed and no
 * state. Each entry is complete in itself: one question, one answer and, for some, the name of a
 * picture. Entries have no id, so only their place in the array and their wording tell them apart.
 * The answers describe rules that other code carries out, such as pass marks, time limits and
 * locked tests; nothing links the two, so a change of such a rule needs a change of the text here
 * by hand.
 */
interface FaqEntry {
  /**
   * Worded from the learner's side, as a question or as a short complaint such as “A chapter has
   * no sound.”, so code cannot count on a question mark at the end.
   */
  question: string
  /**
   * Plain sentences without markup, in a single string. Typographic quotes mark words that the
   * learner is told to choose, as in “Remove course”, so such a text has to change together with
   * the label.
   */
  answer: string
  /** Name of a picture in server/pictures, or of a drawing in server/packages/pictures. */
  picture?: string
}

/**
 * Several answers repeat facts that the code holds elsewhere. A pass mark of 7 or 8 out of 10 is a
 * passingScore of 7 or 8, which modules.ts turns into 70 or 80 per cent. A test without a time
 * limit is one that publish.ts gives a Timelimit of 0. The lock until the chapters are finished
 * matches the opens rule that modules.ts adds to tests without one of their own in a course with
 * isLearningFirst. The reason given after a practice question is its because text.
 */
export const faq: FaqEntry[] = [
  {
    question: 'Can I learn without a network?',
    answer:
      'Yes. Open the course once while you are online and wait until its download has finished. Chapters, practice, tests without a time limit and feedback then work anywhere.',
  },
  {
    question: 'Why does a course say that it has expired?',
    answer:
      'Course content is valid for a limited time, so that nobody learns from old rules. Connect to the internet and open the list of your courses: the time starts anew.',
  },
  {
    question: 'How much data does a course need?',
    answer:
      'Between 2 and 15 MB as a rule. The app tells you the size before it begins. Use Wi-Fi if your data plan is small.',
  },
  {
    question: 'My 6-digit code is refused. What can I do?',
    answer:
      'A code is valid for 30 seconds only: wait for the next one. If that fails too, set the clock of your phone to automatic time, since the codes depend on it.',
  },
  {
    question: 'I finished a test offline. Is the result lost?',
    answer:
      'No. Your phone keeps it and sends it as soon as it is online again. Do not remove the app or its data before that.',
  },
  {
    question: 'How often may I repeat a test?',
    answer: 'Offline up to two times. Once your phone has been online and has sent your results, you may try again.',
  },
  {
    question: 'A course is missing from my list.',
    answer:
      'Go online and open the list again: new courses appear by themselves. If it is still missing, ask your training coordinator to enrol you.',
  },
  {
    question: 'Can a colleague and I use the same phone?',
    answer:
      'Yes. Log out and let your colleague log in. Each of you sees only your own courses, answers and results; content that you share is downloaded once.',
  },
  {
    question: 'How do I get a course onto my phone?',
    answer:
      'Tap its picture in the list of your courses and confirm the download. The page shows how far it is. You can lock the phone or use other apps meanwhile: what is missing follows the next time that you open the app.',
    picture: 'faq-download',
  },
  {
    question: 'My download stopped in the middle. Do I have to start again?',
    answer: 'No. What has arrived stays on your phone. As soon as there is a network, the app fetches the rest.',
  },
  {
    question: 'Where do I find these answers when I am under way?',
    answer:
      'In the menu, at the top left of every page. They are kept on your phone, so you can read them without a network.',
    picture: 'faq-menu',
  },
  {
    question: 'How do I get to the next question?',
    answer: 'Move your finger quickly to the left for the next question, and to the right for the one before.',
    picture: 'faq-swipe',
  },
  {
    question: 'Where do I find the 6-digit code?',
    answer:
      'In the authenticator app on your phone, in the line of your training account. A new code appears every 30 seconds.',
    picture: 'faq-code',
  },
  {
    question: 'I have a new phone. How do I get my codes there?',
    answer:
      'Move your accounts with the export function of the authenticator app while you still have the old phone. Without it, ask the help desk for a new start code.',
  },
  {
    question: 'I have forgotten my password.',
    answer:
      'Ask the help desk of your station for a new one. Your courses and results are kept on the server and are there after the next login.',
  },
  {
    question: 'How do I free space on my phone?',
    answer:
      'Open a course that you do not need now and choose “Remove course” at the end of its page. It stays in your list, and you can download it again at any time.',
  },
  {
    question: 'Are my results lost when I remove a course?',
    answer: 'No. What the server has not received yet stays on your phone and is sent first.',
  },
  {
    question: 'What is the difference between practice and test?',
    answer:
      'Practice tells you after each question what is right, and why. A test tells you at the end, and its result counts for your certificate.',
  },
  {
    question: 'Why can I not open a test?',
    answer:
      'Some tests open only when you have finished the chapters, or passed an earlier test. The course page shows a lock until then.',
  },
  {
    question: 'Why does a test with a time limit need a network?',
    answer:
      'Its time runs for everybody alike, so it begins only in touch with the server. Once it has begun, you can finish it without a network.',
  },
  {
    question: 'How many questions do I have to get right?',
    answer: 'Each test has its own pass mark, which you see with your result. For most tests it is 7 or 8 out of 10.',
  },
  {
    question: 'Who reads my feedback?',
    answer:
      'The instructors of the course, before its next edition. Please write what you would change, not only what you liked.',
  },
  {
    question: 'Can I change my feedback after I have sent it?',
    answer: 'No. Until you tap OK on its last page you can change every answer: move back to the question.',
  },
  {
    question: 'A chapter has no sound.',
    answer:
      'Turn up the media volume of your phone, not the ring tone, and check that the phone is not muted. Headphones help on the ramp.',
  },
  {
    question: 'How do I get my certificate?',
    answer:
      'Your training coordinator prints it once every test of the course is passed and the server has your results. Go online once after your last test.',
  },
]
