import { after, type Course } from '../course'

export const weightBalance: Course = {
  id: 135,
  name: 'Loading and Weight Balance',
  instructor: 'Marta Echeverría',
  validFor: [3, 'months'],
  chapters: [
    {
      name: '1. Overview: why balance matters',
      intro: '<p>An aircraft is a pair of scales with wings.</p>',
      sound: { caption: 'Inside the hold during loading.', seconds: 44, hertz: 130 },
      sections: [
        {
          title: 'A pair of scales',
          text: [
            'In the air an aircraft rests on its wings like a plank on a pivot. All weights in front of the pivot and all behind it have to be nearly in balance. The tail can even out a little, and no more.',
          ],
          picture: 'balance',
        },
        {
          title: 'Too heavy in front',
          text: [
            'The nose comes up late or not at all, and the runway ends. In the air the tail has to press down all the time, which costs fuel.',
          ],
        },
        {
          title: 'Too heavy behind',
          text: [
            'This is the greater danger. The nose rises by itself, the aircraft slows down, and the pilots may not be able to bring it down again.',
            'On the ground an aircraft can sit down on its tail when the front hold is emptied first.',
          ],
        },
      ],
    },
    {
      name: '2. Overview: holds and positions',
      intro: '<p>What stands where, and how it is written down.</p>',
      kind: 'slides',
      sound: { caption: 'A container runs over the rollers of the floor.', seconds: 29, hertz: 35 },
      sections: [
        {
          title: 'Five holds',
          text: [
            'Holds are numbered from the nose to the tail. 1 and 2 lie in front of the wing, 3, 4 and 5 behind it. Small aircraft lack some of them, but never change the order.',
          ],
          picture: 'holds',
        },
        {
          title: 'Positions',
          text: [
            'In wide aircraft each container has a position: the row, and L or R for its side. 31L is the first row of hold 3 on the left, seen in the direction of flight.',
          ],
        },
        {
          title: 'Limits',
          text: [
            'Each hold has two limits: how much it may carry altogether, and how much each square metre of its floor. A small heavy box can break the second one long before the first.',
          ],
        },
      ],
    },
    {
      name: '3. Procedure: reading the loading instruction',
      intro: '<p>Line by line, from the nose to the tail.</p>',
      sound: { caption: 'A belt loader. Its emergency stop is the red button at either end.', seconds: 58, hertz: 160 },
      sections: [
        {
          title: 'One sheet, one truth',
          text: [
            'The loading instruction tells what goes where. The load controller has worked out the balance from it, so it is not a proposal.',
            'Check flight number, registration and edition first. An old edition looks just like the right one.',
          ],
        },
        {
          title: 'Line by line',
          text: ['Each line stands for one hold or position:'],
          points: [
            'B for baggage, C for cargo, M for mail, with the weight in kilograms',
            'T for transfer baggage, which has to come out first',
            'N for a position that stays empty, and that is an order, too',
            'Codes of three letters for special loads, such as AVI for live animals',
          ],
        },
        {
          title: 'Load, count, sign',
          text: [
            'Load the forward hold first and empty it last, so that the aircraft does not sit down on its tail.',
            'Whatever differs from the sheet is written on it: pieces, weights and positions as they really are. Then you sign. Your signature is what the captain flies on.',
          ],
        },
        {
          title: 'Nets and locks',
          text: [
            'A bag that slides to the tail during take-off moves the balance at the worst moment. Close every net and raise every lock, even when the hold is half empty.',
          ],
        },
      ],
    },
    {
      name: '4. Procedure: the last-minute change',
      intro: '<p>One more bag: who has to know, and when it is too late.</p>',
      kind: 'slides',
      sound: { caption: 'The horn of the hold door: it is about to close.', seconds: 65, hertz: 700, beeps: true },
      sections: [
        {
          title: 'One more bag',
          text: [
            'After the sheet is signed, a late passenger or a late bag is a last-minute change. It is allowed up to the limit that the airline sets for the type, often 500 kilograms altogether.',
          ],
        },
        {
          title: 'Who has to know',
          text: ['Three people, in this order. If one of them does not answer, nothing is loaded.'],
          points: [
            'The load controller, who agrees',
            'The loading supervisor, who writes it down',
            'The captain, who gets the new figures',
          ],
        },
        {
          title: 'Too late',
          text: [
            'When the doors are closed and the red lights flash, the bag stays. The next flight is cheaper than a return to the stand, and far cheaper than a wrong figure.',
          ],
        },
      ],
    },
  ],
  practices: [
    {
      name: 'Balance',
      passingScore: 6,
      questions: [
        {
          ask: 'Which hold is emptied last?',
          right: 'The forward one',
          wrong: ['The aft one', 'The one with the heaviest bags'],
          because: 'As long as there is weight in front, the aircraft cannot sit down on its tail.',
        },
        {
          ask: 'What is more dangerous in flight?',
          right: 'Too much weight behind',
          wrong: ['Too much weight in front', 'Weight on the left and on the right'],
          because: 'The nose rises by itself, and the pilots may not be able to lower it.',
        },
        {
          ask: 'Where is position 31L?',
          right: 'In the first row of hold 3, on the left',
          wrong: ['In hold 1, behind row 3', 'In row 31 of the cabin'],
          because:
            'The first digit is the hold, the second the row, and the letter the side in the direction of flight.',
        },
      ],
    },
    {
      name: 'The loading instruction',
      passingScore: 6,
      questions: [
        {
          ask: 'The sheet says N for position 42R, but there is room for ten more bags. What do you do?',
          right: 'Leave it empty',
          wrong: ['Fill it up', 'Put only light bags there'],
          because: 'The balance has been worked out with this position empty.',
        },
        {
          ask: 'Five bags of 20 kilograms went into hold 1 and not into hold 4. Who needs to know?',
          right: 'The load controller, before the doors are closed',
          wrong: ['Nobody, since the total is the same', 'The crew, after landing'],
          because: 'The total is the same, but the balance is not.',
        },
      ],
    },
  ],
  tests: [
    {
      name: 'Loading test',
      // Whoever loads well already need not read the procedures first.
      opens: {
        op: '|',
        c: [
          after('3. Procedure: reading the loading instruction', '4. Procedure: the last-minute change'),
          { type: 'grade', activity: 'The loading instruction', min: 100 },
        ],
      },
      passingScore: 8,
      timeLimitSeconds: 600,
      questions: [
        {
          ask: 'What do you check first on a loading instruction?',
          right: 'Flight number, registration and edition',
          wrong: ['The total weight', 'The signature of the captain'],
        },
        {
          ask: 'A hold is half empty. What about its nets?',
          right: 'They are all closed',
          wrong: ['They stay open, since nothing presses against them', 'Only the first one is closed'],
        },
        {
          ask: 'A heavy small box is to go into the hold. Which limit may it break?',
          right: 'The load for each square metre of floor',
          wrong: ['The height of the hold', 'The number of pieces'],
        },
        {
          ask: 'The captain cannot be reached, and one more bag has come. What do you do?',
          right: 'The bag stays behind',
          wrong: ['Load it and tell the captain later', 'Load it if it weighs less than 10 kilograms'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Loading and Weight Balance',
      items: [
        { ask: 'How difficult was this course?', choices: ['Easy', 'Just right', 'Difficult'] },
        { ask: 'Which step of the procedure differs at your station?', answer: 'textarea' },
      ],
      thanks: '<h2>Thank you</h2><p>Differences between stations are looked at every month.</p>',
    },
  ],
}
