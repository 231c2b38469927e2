// Charts over a row of days. Shapes stretch with the card; labels stand outside the stretching, or they would too.
import { type ReactNode, useId } from 'react'
import { sumOf } from '@/core/rules/lists'
import './chart.css'

const [WIDTH, LEFT, RIGHT, TOP, FOOT] = [1000, 56, 984, 16, 32]
const LONE_DAY_HALF_WIDTH = 12

const xOf = (index: number, count: number) => LEFT + (count > 1 ? index / (count - 1) : 0.5) * (RIGHT - LEFT)
const yOf = (share: number, height: number) => TOP + (1 - share) * (height - TOP - FOOT)
const through = (points: number[][]) => `M${points.map((point) => point.map((value) => value.toFixed(1))).join('L')}`

interface DayChartProps {
  label: string
  /** "YYYY-MM-DD", oldest first. */
  days: string[]
}

function Frame({
  label,
  days,
  height,
  tick,
  children,
}: DayChartProps & { height: number; tick(share: number): string; children: ReactNode }) {
  const last = days.length - 1
  const isNamed = (index: number) => days.length <= 4 || [0, Math.floor(last / 2), last].includes(index)
  const shares = [0, 0.5, 1]
  return (
    <svg className="kv-chart" height={height} role="img" aria-label={label}>
      <svg aria-hidden viewBox={`0 0 ${WIDTH} ${height}`} width="100%" height={height} preserveAspectRatio="none">
        {shares.map((share) => (
          <path
            key={share}
            className="kv-chart-line"
            strokeDasharray={share === 0.5 ? '4 4' : undefined}
            d={`M${LEFT},${yOf(share, height)}H${RIGHT}`}
          />
        ))}
        {children}
      </svg>
      {shares.map((share) => (
        <text key={share} x="4.8%" y={yOf(share, height) + 4} textAnchor="end">
          {tick(share)}
        </text>
      ))}
      {days.map(
        (day, index) =>
          isNamed(index) && (
            <text key={day} x={`${xOf(index, days.length) / 10}%`} y={height - 10} textAnchor="middle">
              {day.slice(5)}
            </text>
          ),
      )}
    </svg>
  )
}

export interface Series {
  label: string
  color: string
  /** One for each day. */
  values: number[]
}

/** The first series lies lowest. */
export function StackedAreaChart({
  series,
  format,
  ...chart
}: DayChartProps & { series: Series[]; format(value: number): string }) {
  const height = 220
  const count = chart.days.length
  const levels = (layers: number) =>
    chart.days.map((_, day) => sumOf(series.slice(0, layers), ({ values }) => values[day]))
  const most = Math.max(0.000001, ...levels(series.length))
  const spread = count === 1 ? [-LONE_DAY_HALF_WIDTH, LONE_DAY_HALF_WIDTH] : [0]
  const edge = (layers: number) =>
    levels(layers).flatMap((level, day) => spread.map((aside) => [xOf(day, count) + aside, yOf(level / most, height)]))
  return (
    <Frame {...chart} height={height} tick={(share) => format(share * most)}>
      <g className="kv-chart-layers">
        {series.map(({ label, color }, layer) => (
          <path
            key={label}
            fill={color}
            stroke={color}
            d={`${through([...edge(layer), ...edge(layer + 1).reverse()])}Z`}
          >
            <title>{label}</title>
          </path>
        ))}
      </g>
    </Frame>
  )
}

/** Rates from 0 to 1. A day without one has no point, which is not a point at zero. */
export function RateChart({ rates, ...chart }: DayChartProps & { rates: (number | null)[] }) {
  const height = 160
  const mist = useId()
  const points = rates.flatMap((rate, day) =>
    rate === null
      ? []
      : [{ x: xOf(day, rates.length), y: yOf(rate, height), title: `${chart.days[day]}: ${(rate * 100).toFixed(1)}%` }],
  )
  const line = through(points.map(({ x, y }) => [x, y]))
  return (
    <Frame {...chart} height={height} tick={(share) => `${share * 100}%`}>
      <linearGradient id={mist} x2="0" y2="1">
        <stop stopColor="var(--kv-primary)" stopOpacity={0.18} />
        <stop offset="1" stopColor="var(--kv-primary)" stopOpacity={0} />
      </linearGradient>
      {points[0] && (
        <>
          <path fill={`url(#${mist})`} d={`${line}V${yOf(0, height)}H${points[0].x}Z`} />
          <path className="kv-chart-stroke" d={line} />
        </>
      )}
      {points.map(({ x, y, title }) => (
        <path key={x} className="kv-chart-point" d={`M${x},${y}h0`}>
          <title>{title}</title>
        </path>
      ))}
    </Frame>
  )
}
