#pragma once

#include <cstdint>

#include "values/REnumNames.h"

// The enumerations of the window toolkit, with the names that window definitions, styles and the
// configuration use for their values.

// The type of a control, which selects the frame and the background that the style draws. Empty has neither,
// and its PaintContent is never called. NoBackground draws its content on whatever lies behind the control.
// Control, ListBox and TreeControl have a light background with dark content.
enum class RControlType : int32_t {
    Empty,
    NoBackground,
    Window,
    Panel,
    Control,
    Static,
    Button,
    CaptionButton,
    CheckBox,
    Tracker,
    Rotator,
    Knob,
    HScrollBar,
    VScrollBar,
    Edit,
    Switcher,
    ProgressBar,
    ListBox,
    TreeControl,
    TabSet,
    Menu,
    MenuBar
};
template <>
inline constexpr REnumTable<RControlType::MenuBar> REnumNames<RControlType>{
    {"empty",       "nobackground",  "window",   "panel",    "control",     "static",
     "button",      "captionbutton", "checkbox", "tracker",  "rotator",     "knob",
     "hscrollbar",  "vscrollbar",    "edit",     "switcher", "progressbar", "listbox",
     "treecontrol", "tabset",        "menu",     "menubar"}};

enum class RCaptionType : int32_t { None, Small, Normal, Large };
template <>
inline constexpr REnumTable<RCaptionType::Large> REnumNames<RCaptionType>{
    {"none", "small", "normal", "large"}};

enum class RCheckBoxState : int32_t { Off, On, Grayed };
template <>
inline constexpr REnumTable<RCheckBoxState::Grayed> REnumNames<RCheckBoxState>{{"off", "on", "grayed"}};

// The result of a modal window, set by the button that closes it.
enum class RModalValue : int32_t { None, Ok, Cancel, Yes, No };
template <>
inline constexpr REnumTable<RModalValue::No> REnumNames<RModalValue>{{"none", "ok", "cancel", "yes", "no"}};

enum class RStdBitmap : int32_t { Yes, No, Notice, Question, Exclamation };
template <>
inline constexpr REnumTable<RStdBitmap::Exclamation> REnumNames<RStdBitmap>{
    {"yes", "no", "notice", "question", "exclamation"}};

enum class RStdCursor : int32_t {
    Arrow,
    Wait,
    Cross,
    IBeam,
    Link,
    No,
    Pen,
    Eraser,
    Selection,
    Move,
    Size,
    ArrowUpDown,
    ArrowLeftRight,
    Hollow
};
template <>
inline constexpr REnumTable<RStdCursor::Hollow> REnumNames<RStdCursor>{
    {"arrow", "wait", "cross", "ibeam", "link", "no", "pen", "eraser", "selection", "move", "size", "arrowud",
     "arrowlr", "hollow"}};

enum class RStdFont : int32_t { Normal, Bold, Italic, Small, Large1, Large2, Large3, Large4 };
template <>
inline constexpr REnumTable<RStdFont::Large4> REnumNames<RStdFont>{
    {"normal", "bold", "italic", "small", "large1", "large2", "large3", "large4"}};

enum class RStdColor : int32_t { Text, Shape, Highlight, Light, Dark, Red, Green, Blue };
template <>
inline constexpr REnumTable<RStdColor::Blue> REnumNames<RStdColor>{
    {"text", "shape", "highlight", "light", "dark", "red", "green", "blue"}};

enum class RStdIcon : int32_t {
    Left,
    Right,
    Up,
    Down,
    Add,
    Delete,
    MoveUp,
    MoveDown,
    Duplicate,
    Report,
    List,
    Eye,
    Plus,
    Minus,
    Mul,
    Div,
    Close,
    Maximize,
    Unmaximize,
    Minimize,
    Help,
    Collapse,
    Load,
    Save,
    SaveAs,
    FileDelete,
    Directory,
    DirectoryUp,
    Cancel,
    Ok,
    Default,
    Enable,
    Pencil,
    Selector,
    Eraser,
    Arrow,
    ClipboardCopy,
    ClipboardPaste,
    Process,
    Play,
    Pause,
    ZoomIn,
    ZoomOut,
    ZoomDefault,
    Bullet1,
    Bullet2,
    Bullet3,
    CheckBoxOff,
    CheckBoxOn,
    CheckBoxGrayed,
    WWW,
    Mail,
    Phone
};
template <>
inline constexpr REnumTable<RStdIcon::Phone> REnumNames<RStdIcon>{
    {"left",          "right",          "up",        "down",        "add",     "delete",
     "moveup",        "movedown",       "duplicate", "report",      "list",    "eye",
     "plus",          "minus",          "mul",       "div",         "close",   "maximize",
     "unmaximize",    "minimize",       "help",      "collapse",    "load",    "save",
     "saveas",        "deletefile",     "directory", "directoryup", "cancel",  "ok",
     "default",       "enable",         "pencil",    "selector",    "eraser",  "arrow",
     "clipboardcopy", "clipboardpaste", "process",   "play",        "pause",   "zoomin",
     "zoomout",       "zoomdefault",    "bullet1",   "bullet2",     "bullet3", "checkboxoff",
     "checkboxon",    "checkboxgrayed", "www",       "mail",        "phone"}};

// Sizes, distances and opacities that a style defines.
enum class RStdSpace : int32_t {
    DefLayoutSpace,
    ScrollerLayoutSpace,
    XSpaceInRContent,
    YSpaceInRContent,
    XBorderInRContent,
    YBorderInRContent,
    DefaultListBoxItemHeight,
    ListBoxItemCheckBoxSize,
    DefaultTreeItemHeight,
    TreeItemCheckBoxSize,
    AlphaEnabled,
    AlphaDisabled,
    TabSetLeftSize,
    TabSetRightSize,
    TabSetOverlapSize,
    MenuBarLeftSize,
    MenuBarRightSize,
    MenuBarOverlapSize,
    CheckBoxIconSize,
    MaxStdIconSizeX,
    MaxStdIconSizeY,
    MaxStdBitmapSizeX,
    MaxStdBitmapSizeY,
    HSplitterSize,
    VSplitterSize,
    WindowBorderSizeX,
    WindowBorderSizeY
};
template <>
inline constexpr REnumTable<RStdSpace::WindowBorderSizeY> REnumNames<RStdSpace>{{
    "deflayoutspace",
    "scrollerlayoutspace",
    "xspaceinrcontent",
    "yspaceinrcontent",
    "xborderinrcontent",
    "yborderinrcontent",
    "defaultlistboxitemheight",
    "listboxitemcheckboxsize",
    "defaulttreeitemheight",
    "treeitemcheckboxsize",
    "alphaenabled",
    "alphadisabled",
    "tabsetleftsize",
    "tabsetrightsize",
    "tabsetoverlapsize",
    "menubarleftsize",
    "menubarrightsize",
    "menubaroverlapsize",
    "checkboxiconsize",
    "maxstdiconsizex",
    "maxstdiconsizey",
    "maxstdbitmapsizex",
    "maxstdbitmapsizey",
    "hsplittersize",
    "vsplittersize",
    "windowbordersizex",
    "windowbordersizey",
}};
