/*
 * Builds one complete course as a single object: lessons to read, practice questions that explain
 * themselves, a test held back by a condition, and a feedback form. The parts have no ids of their
 * own and are tied together by name, since the test's opening condition is made from chapter
 * names. Practice questions carry a reason for the right answer and the test questions carry none,
 * so the explaining belongs to practice. The call to after() runs while the object is being built,
 * so this module needs '../course' at run time, whereas the Course type disappears when compiled.
 */
import { after, type Course } from '../course'

/**
 * The four strings given to after() repeat the chapter names letter for letter, so a renamed
 * chapter has to be renamed there too. passingScore is no count of right answers: the test asks
 * for 8 and has five questions. Its 900 seconds are 15 minutes, or 180 seconds a question. Intro
 * and thanks contain HTML, while text and points are plain sentences. The picture 'danger-zones'
 * serves both chapter 3 and a practice question, so both must still fit if it changes. The figures
 * in 'Being seen' hang together: 25 km/h is about 7 metres a second, so 30 metres last four
 * seconds and 150 metres about twenty.
 */
export const rampSafety: Course = {
  id: 501,
  name: 'Ramp Safety',
  instructor: 'Marta Echeverría',
  validFor: [3, 'months'],
  chapters: [
    {
      name: '1. The ramp and its dangers',
      intro: '<p>Where people, vehicles and aircraft meet, and what each of them can do to the others.</p>',
      sound: {
        caption: 'A stand at a busy hour: what you hear does not tell you where it is.',
        seconds: 48,
        hertz: 110,
      },
      sections: [
        {
          title: 'A workplace that moves',
          text: [
            'The ramp is the area where aircraft are parked, loaded, fuelled and boarded. During a turnaround, up to ten vehicles and twenty people work around one aircraft, most of them under time pressure.',
            'Nobody sees everything. A driver looks back at the loader, a fueller looks at the gauge, and you look at your bags. Safety on the ramp means that each of them can rely on where the others are.',
          ],
        },
        {
          title: 'What hurts people here',
          text: ['Most injuries on the ramp are not caused by aircraft. These four come first:'],
          points: [
            'Vehicles that reverse or roll away',
            'Falls from loaders, steps and open doors',
            'Heavy bags, lifted with a bent back',
            'Slips on fuel, ice, oil and loose objects',
          ],
        },
        {
          title: 'Where you walk',
          text: [
            'Use the marked walkways, even when another way is shorter. Drivers look for people there and nowhere else.',
            'Never walk under a wing or between a vehicle and the aircraft. If you have to cross in front of a vehicle, wait until the driver has looked at you and stopped. A raised hand is not enough: look for the eyes.',
          ],
        },
        {
          title: 'The lights that speak',
          text: [
            'Red lights flash above and below the fuselage while engines are running or are about to start. As long as they flash, nobody comes closer.',
            'You may walk up to an arriving aircraft when three things are true: the engines have run down, the red lights are off and the chocks are in place.',
          ],
        },
      ],
    },
    {
      name: '2. What you wear and why',
      intro: '<p>High-visibility clothing, ear protection, safety shoes: how they help, and when they do not.</p>',
      sound: {
        caption: 'An auxiliary power unit. With ear defenders it should be a whisper.',
        seconds: 34,
        hertz: 520,
      },
      sections: [
        {
          title: 'Three things, every time',
          text: ['Without these three you do not enter the ramp, not even for a minute and not even as a visitor.'],
          points: ['A closed high-visibility vest', 'Ear protection', 'Safety shoes with a closed heel'],
          picture: 'clothing',
        },
        {
          title: 'Being seen',
          text: [
            'At night a driver sees dark clothing at about 30 metres. Clean reflecting stripes are seen from 150 metres and more. At 25 km/h that is the difference between four seconds and twenty.',
            'An open vest hides its stripes and can be caught by a conveyor belt. Dirt makes the stripes blind: wash the vest, and replace it after 25 washes or when the stripes crack.',
          ],
        },
        {
          title: 'Ears do not heal',
          text: [
            'An engine close by is louder than 120 decibels. At that level, hearing is damaged within seconds, and it does not come back.',
            'Put on ear defenders before you leave the building. Plugs and defenders together are needed beside running engines. Take turns at talking: lift one side only when you are behind the blast fence.',
          ],
        },
        {
          title: 'What stays in the locker',
          text: ['Everything that can fall off, be sucked in or be caught by a machine is left behind:'],
          points: [
            'Caps without a chin strap',
            'Rings, chains and wrist watches',
            'Scarves and loose cords',
            'Pens in open pockets',
          ],
        },
      ],
    },
    {
      name: '3. Engines: intake and blast',
      intro: '<p>How far the danger reaches in front of and behind a running engine.</p>',
      sound: { caption: 'A jet engine at idle power, heard from the edge of the stand.', seconds: 104, hertz: 240 },
      sections: [
        {
          title: 'Two dangers of one engine',
          text: [
            'In front, a jet engine draws in air, and whatever the air carries. Behind, it throws the air out again, hot and fast. You cannot see either of them.',
            'The zones of each aircraft type are in the ground handling manual, and many stands have them painted on the ground. They apply from the moment the red lights flash.',
          ],
          picture: 'danger-zones',
        },
        {
          title: 'In front: the intake',
          text: [
            'At idle power the danger reaches several metres in front of the engine and to both sides. At higher power it doubles. A person who feels the pull is already too close to walk away.',
            'If you are ever caught, drop to the ground and hold on to anything that is fixed.',
          ],
        },
        {
          title: 'Behind: the blast',
          text: [
            'At idle, the blast can throw a person to the ground 50 metres behind the engine. When an aircraft begins to roll, the pilots add power for a moment, and the blast turns over carts, steps and vans.',
            'Secure everything on the stand behind you and on the one next to you: brakes on, covers closed, nothing loose.',
          ],
        },
        {
          title: 'Small things, great damage',
          text: [
            'A bolt, a baggage tag or a pebble in the intake can destroy an engine that costs more than all vehicles on the ramp. Such things are called foreign object debris, or FOD.',
            'Walk the stand before the aircraft arrives and after it has left. Whatever you find goes into the FOD bin, at once.',
          ],
        },
      ],
    },
    {
      name: '4. When something has gone wrong',
      intro: '<p>Spills, injuries, damage to an aircraft: stop, secure, report.</p>',
      sound: {
        caption: 'The alarm of the fuel hydrant. Whoever hears it leaves the stand upwind.',
        seconds: 38,
        hertz: 880,
        beeps: true,
      },
      sections: [
        {
          title: 'Stop, secure, report',
          text: [
            'Whatever has happened, the order is the same. Stop what you are doing. Make the place safe, for yourself first. Then tell those who can decide.',
          ],
          picture: 'stop-secure-report',
        },
        {
          title: 'You have touched the aircraft',
          text: [
            'Modern fuselages are made of layers of fibre. A blow can break the inner layers and leave nothing to be seen outside. At 10,000 metres such a place can open.',
            'Leave the vehicle where it is, keep others away and call the supervisor. Nobody is punished for a report. Somebody who drives off and says nothing puts 200 people at risk.',
          ],
        },
        {
          title: 'Fuel on the ground',
          text: ['Fuel spreads fast, and its vapour burns before the fuel does. In this order:'],
          points: [
            'Tell the fueller, who stops the flow',
            'Switch no engine on or off near the spill',
            'Leave the area upwind and keep others out',
            'Call the fire service if the spill is wider than two metres',
          ],
        },
        {
          title: 'Somebody is hurt',
          text: [
            'Look before you run: what hurt them may hurt you. Stop vehicles and belts, then call the emergency number of the airport and say where you are, what has happened and how many are hurt.',
            'Stay with the person. Send somebody to the gate, so that the ambulance is led to the stand and does not have to search.',
          ],
        },
      ],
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
          picture: 'danger-zones',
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
      opens: after(
        '1. The ramp and its dangers',
        '2. What you wear and why',
        '3. Engines: intake and blast',
        '4. When something has gone wrong',
      ),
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
