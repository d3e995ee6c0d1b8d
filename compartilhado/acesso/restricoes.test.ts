/*
 * Checks the limits on when and on which terminal an operator may work, using fixed local dates so
 * that the clock of the machine doesn't matter. The table hands one band and one moment to
 * dentroDoHorario; the later tests follow raw stored data through lerFaixas and read the text
 * built for a refusal.
 */
import { describe, expect, test } from 'vitest';
import { dentroDoHorario, lerFaixas, motivoForaDoHorario, terminalLiberado } from './restricoes';

/** Local time on a weekday of the week that starts on domingo, 1 March 2026. */
const em = (diaSemana: number, hora: string) => new Date(`2026-03-0${1 + diaSemana}T${hora}:00`);
const faixa = (diaSemana: number, inicio: string, fim: string) => ({ diaSemana, inicio, fim });

describe('working hours', () => {
  // The end minute lies outside the band, and an end at or before the start runs into the next
  // day. Saturday 22:00 to 06:00 therefore holds Sunday 05:59 but not Sunday 06:00, and equal
  // times last 24 hours.
  test.each([
    ['Saturday night to Sunday', faixa(6, '22:00', '06:00'), em(6, '22:00'), true],
    ['Saturday night to Sunday', faixa(6, '22:00', '06:00'), em(0, '05:59'), true],
    ['Saturday night to Sunday', faixa(6, '22:00', '06:00'), em(6, '21:59'), false],
    ['Saturday night to Sunday', faixa(6, '22:00', '06:00'), em(0, '06:00'), false],
    ['Saturday night to Sunday', faixa(6, '22:00', '06:00'), em(5, '23:00'), false],
    ['Monday by day', faixa(1, '8:00', '18:00'), em(1, '08:00'), true],
    ['Monday by day', faixa(1, '8:00', '18:00'), em(1, '17:59'), true],
    ['Monday by day', faixa(1, '8:00', '18:00'), em(1, '18:00'), false],
    ['a whole day', faixa(1, '08:00', '08:00'), em(2, '07:59'), true],
    ['a whole day', faixa(1, '08:00', '08:00'), em(2, '08:00'), false],
    ['all Monday', faixa(1, '00:00', '00:00'), em(2, '00:00'), false],
  ])('checks %s (%o) at %s', (_, permitida, agora, esperado) => {
    expect(dentroDoHorario([permitida], agora)).toBe(esperado);
  });

  test('drops unreadable hours, and always lets in an operator without any', () => {
    const invalidas = [
      faixa(7, '08:00', '18:00'),
      faixa(1, '25:00', '26:00'),
      'segunda',
      null,
      faixa(1, '8:5', '9:00'),
    ];
    expect(lerFaixas(invalidas)).toEqual([]);
    expect(lerFaixas({ diaSemana: 1 })).toEqual([]);
    // The day '3' becomes the number 3, while ' 8:00' keeps its space because trimming happens
    // just for the parse.
    expect(lerFaixas([...invalidas, { diaSemana: '3', inicio: ' 8:00', fim: '12:00' }])).toEqual([
      faixa(3, ' 8:00', '12:00'),
    ]);
    expect(motivoForaDoHorario([], em(0, '03:00'))).toBeNull();
  });

  test('lists every allowed period in the refusal', () => {
    // Out of order on purpose: as text '13:00' sorts before '8:00', in minutes 480 comes before
    // 780.
    const faixas = [faixa(1, '13:00', '18:00'), faixa(6, '08:00', '12:00'), faixa(1, '8:00', '12:00')];
    expect(motivoForaDoHorario(faixas, em(1, '12:30'))).toBe(
      'Seu acesso está liberado segunda das 8:00 às 12:00, segunda das 13:00 às 18:00, ' +
        'sábado das 08:00 às 12:00. Fale com o responsável para mudar o horário.',
    );
  });
});

test('lets an operator without a list of terminals work on all of them', () => {
  expect(terminalLiberado([], 't1')).toBe(true);
  expect(terminalLiberado(['t1', 't2'], 't2')).toBe(true);
  expect(terminalLiberado(['t1', 't2'], 't3')).toBe(false);
});
