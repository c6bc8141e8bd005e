/**
 * Lists the icons that the picker offers, sorted into labelled groups. The order here is the order
 * on screen, and the arrow keys follow it too. Ids have a prefix: `page:` for the icons of page
 * types, `lucide:` for those of the icon set. A new name must also exist in the icon set, or it
 * resolves to no icon and gets no button.
 */
export interface IconGroup {
  /**
   * Shown as the heading, and used as the React key of the section, so no two groups may share it.
   */
  label: string
  /**
   * An id may not be repeated, even in another group, since the keyboard control looks icons up by
   * their first position.
   */
  ids: readonly string[]
}

/**
 * "Rocket Target" becomes `lucide:Rocket` and `lucide:Target`. Names are split at single spaces,
 * so a string continued on the next line has to end with one, or two names would run together.
 */
const set = (names: string) => names.split(' ').map((name) => `lucide:${name}`)

/** All icons of the picker, each in exactly one group. */
export const ICON_GROUPS: readonly IconGroup[] = [
  {
    label: 'Nuvra',
    ids: [
      'page:tasks',
      'page:habits',
      'page:goals',
      'page:calendar',
      'page:notes',
      'page:budget',
      'page:bookshelf',
      'page:focus',
      'page:dashboard',
      'page:quick-capture',
    ],
  },
  {
    label: 'Goals & drive',
    ids: set(
      'Rocket Target Flag Trophy Star Heart Sparkles Flame Zap Award Crown Gem Infinity ' +
        'Lightbulb Puzzle Feather',
    ),
  },
  {
    label: 'Work & tasks',
    ids: set(
      'Briefcase ListTodo ListChecks CheckCheck CircleCheck SquareCheck Clipboard ClipboardList ' +
        'Inbox Send Layers LayoutGrid Filter Search Tag Tags Link Paperclip',
    ),
  },
  {
    label: 'Time',
    ids: set('Calendar CalendarDays CalendarCheck Clock AlarmClock Timer Hourglass Bell BellRing'),
  },
  {
    label: 'Money',
    ids: set(
      'Wallet CreditCard DollarSign PiggyBank Coins Receipt TrendingUp ChartBar ChartPie ' +
        'Calculator ShoppingCart ShoppingBag Package Truck Store',
    ),
  },
  {
    label: 'Learning',
    ids: set(
      'Book BookOpen Bookmark Library GraduationCap PenTool Pencil Highlighter FileText Files ' +
        'Folder FolderOpen Archive Brain Atom Beaker Microscope Telescope',
    ),
  },
  {
    label: 'Health & home',
    ids: set(
      'Dumbbell Activity HeartPulse Pill Stethoscope Bed Bath Home Building Hotel Coffee ' +
        'CupSoda Utensils Pizza Apple Carrot Cake Wine Smile Recycle',
    ),
  },
  {
    label: 'Places & travel',
    ids: set(
      'Globe Compass Map MapPin Plane Car Bike Train Ship Tent Mountain Waves Anchor Sun Moon ' +
        'Cloud Umbrella Snowflake Leaf Trees Flower Sprout',
    ),
  },
  {
    label: 'People & media',
    ids: set(
      'Users User UserPlus MessageCircle Mail Phone Video Music Headphones Mic Camera Image ' +
        'Film Gamepad2 Palette Brush Scissors Gift Dog Cat Bird Fish',
    ),
  },
  {
    label: 'Tools & tech',
    ids: set(
      'Hammer Wrench Cog Settings Shield Lock Key Wifi Laptop Smartphone Monitor HardDrive ' +
        'Database Code Terminal GitBranch Bug Eye',
    ),
  },
]
