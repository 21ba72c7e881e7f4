import type { Course } from '../course'

export const rampSafety: Course = {
  id: 501,
  name: 'Ramp Safety',
  instructor: 'Marta Echeverría',
  validFor: [3, 'months'],
  chapters: [
    {
      name: '1. The ramp and its dangers',
      intro: '<p>Where people, vehicles and aircraft meet, and what each of them can do to the others.</p>',
      size: 2_480_000,
    },
    {
      name: '2. What you wear and why',
      intro: '<p>High-visibility clothing, ear protection, safety shoes: how they help, and when they do not.</p>',
      size: 1_730_000,
    },
    {
      name: '3. Engines: intake and blast',
      intro: '<p>How far the danger reaches in front of and behind a running engine.</p>',
      size: 3_120_000,
    },
    {
      name: '4. When something has gone wrong',
      intro: '<p>Spills, injuries, damage to an aircraft: stop, secure, report.</p>',
      size: 1_940_000,
    },
  ],
  practices: [
    {
      name: 'Moving about on the ramp',
      passingScore: 6,
      questions: [
        {
          ask: 'An aircraft is arriving at your stand. When may you walk up to it?',
          right: 'When the engines have run down, the anti-collision lights are off and the chocks are in place',
          wrong: [
            'As soon as it has stopped',
            'When the captain waves from the cockpit',
            'When the passenger bridge begins to move',
          ],
          because:
            'A stopped aircraft can still have running engines and can still roll. The lights tell you about the engines, the chocks hold the wheels.',
        },
        {
          ask: 'You find a loose bolt on the stand. What do you do?',
          right: 'Pick it up and put it into the FOD bin',
          wrong: ['Leave it for the sweeper', 'Kick it off the taxi line', 'Report it at the end of the shift'],
          because:
            'Foreign object debris is sucked into engines and cuts tyres. Whoever sees it removes it, at once and every time.',
        },
        {
          ask: 'Where do you cross the stand on foot?',
          right: 'On the marked walkway',
          wrong: ['Under the wing, where vehicles do not drive', 'By the shortest way', 'Behind the baggage loader'],
          because: 'Drivers look for people on the walkway, and nowhere else.',
        },
        {
          ask: 'A tug driver reverses towards the hold. Who may be standing behind the tug?',
          right: 'Only a guide whom the driver can see',
          wrong: [
            'Nobody at all, not even a guide',
            'Anybody who wears a high-visibility vest',
            'The loading team, if it is in a hurry',
          ],
          because: 'The driver stops the moment the guide is out of sight.',
        },
      ],
    },
    {
      name: 'Engines and equipment',
      passingScore: 7,
      questions: [
        {
          ask: 'How far in front of a running jet engine does the danger area reach at idle power?',
          right: 'Several metres: stay outside the marked zone for this type',
          wrong: ['Half a metre', 'There is none in front, only behind', 'As far as the nose wheel'],
          because:
            'An intake pulls in a grown person. The zones differ from type to type and are painted on the stand.',
        },
        {
          ask: 'The blast behind an engine at take-off power is strong enough to',
          right: 'turn over a van',
          wrong: ['blow off a hat at most', 'move nothing that weighs more than a suitcase'],
          because: 'Even at idle it throws a person to the ground.',
        },
        {
          ask: 'You leave a belt loader for a minute. What comes first?',
          right: 'Parking brake on, gear in neutral, engine off',
          wrong: ['Hazard lights on', 'Belt raised, so that nobody bumps into it'],
          because: 'Equipment that rolls by itself is one of the most frequent causes of damage to aircraft.',
        },
      ],
    },
  ],
  tests: [
    {
      name: 'Ramp Safety test',
      passingScore: 8,
      timeLimitSeconds: 900,
      questions: [
        {
          ask: 'What do flashing red anti-collision lights tell you?',
          right: 'Engines are running or about to start',
          wrong: ['The doors are open', 'Refuelling is under way', 'The aircraft is ready for loading'],
        },
        {
          ask: 'You touch the fuselage with a loader and see no damage. What now?',
          right: 'Stop work and report it at once',
          wrong: [
            'Go on, since nothing can be seen',
            'Report it after departure',
            'Wipe off the mark and tell a colleague',
          ],
        },
        {
          ask: 'What is the speed limit for vehicles beside an aircraft?',
          right: 'Walking pace',
          wrong: ['15 km/h', '25 km/h', 'There is none for tugs'],
        },
        {
          ask: 'Fuel runs over the stand while an aircraft is refuelled. Whom do you warn first?',
          right: 'The fueller, so that the flow is stopped',
          wrong: ['The gate staff', 'The cleaning team', 'The next shift'],
        },
        {
          ask: 'Why is running not allowed on the ramp?',
          right: 'You trip more easily, and drivers cannot foresee where you will be',
          wrong: ['It wears out the safety shoes', 'It looks bad to passengers'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Ramp Safety',
      items: [
        {
          ask: 'How useful is this course for your daily work?',
          choices: ['Very useful', 'Useful', 'Hardly', 'Not at all'],
        },
        { ask: 'Which chapter helped you most?', answer: 'textfield' },
        { ask: 'What would you change?', answer: 'textarea' },
      ],
      thanks: '<h2>Thank you</h2><p>The instructors read every answer before the next edition of this course.</p>',
    },
  ],
}
