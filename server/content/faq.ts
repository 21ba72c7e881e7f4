export const faq = [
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
]
