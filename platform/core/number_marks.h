// Separators in numbers with grouped thousands ("n0", "#,0.##"), set by the game's language. Other formats use '.'.
#pragma once

struct NumberMarks {
    char thousands = ',', point = '.';
};
inline NumberMarks numberMarks;
